import type { CardTileProps, TimelineSpec } from '@/app/card-view/tile/tileProps'
import type { OrderBy } from '@/app/card/store/cardUtils'
import type { DragOptions } from '@/app/common/drag'
import type { Selector } from '@/app/common/selector'
import type { Services } from '@/app/registry'
import type { Card } from '@/services/records'
import type { CardListOwner } from './cardListOwner'
import type { ListPage } from './useSelectorPage'

export interface CardListProps {
  /** In their order, also those that don't show. */
  cards?: readonly Card[]
  /** In place of `cards`: the list fills itself, by `orderBy`. */
  store?: Services['cardStore']
  orderBy?: OrderBy | null
  /** Without an order, the cards of the store stand as they do in the workspace. */
  ungrouped?: boolean
  displayCard?: (card: Card) => boolean
  archived?: boolean
  loading?: boolean
  /** What scrolls this list together with others; absent: it scrolls by itself. Read once. */
  scroller?: () => HTMLElement
  /** The list is made as it comes into sight. Read once. */
  isInSight?: boolean
  /** Of each tile, where that is known without drawing it. Read once. */
  heightOf?: (card: Card) => number
  /** Read once. It needs a `selectorPage`, which is null where the mode fills the pages itself. */
  selector?: Selector<Card>
  selectorPage?: ListPage | null

  // Dragging: without an owner and options there is none
  owner?: CardListOwner
  sortableOptions?: DragOptions<Card, CardListOwner>
  canSortCard?: boolean
  /** Where cards can be dropped, if that is more than the list itself. */
  dropZone?: () => HTMLElement | null

  // Creating
  canCreateCard?: boolean
  /** Names the list among all lists, for what is typed here. */
  name?: string
  filtered?: boolean
  forceCreatorLabelDisplay?: boolean
  openCreatorOnInit?: boolean
  onCreateLink?: () => void

  // For the tiles
  canEditCard?: boolean
  cardTemplateType?: CardTileProps['templateType']
  showProject?: boolean
  showParents?: boolean
  showAttributes?: readonly string[] | null
  forceCompleteChildrenList?: boolean
  toggleChildrenKey?: string
  timelineSpec?: TimelineSpec
}

/** With the gap below it, until some have been measured. */
export const usualTileHeight = (type?: CardTileProps['templateType']): number => (type ? 37 : 80)
