import type { Selector } from '@/app/common/selector'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'
import type { Off } from '@/store'

/** What a timeline tells the tiles of its side list. */
export interface TimelineSpec {
  /** Whether the card has a value in the timeline's date field. */
  cardHasDateRange(card: Card): boolean
  /** Whether a sub-card belongs in the side list. */
  filterChildrenPredicate(card: Card): boolean
  goToCard(card: Card): void
  /** Calls back when the timeline shows another date field. */
  watch(screen: Screen, changed: () => void): Off
}

export interface CardTileProps {
  card: Card
  /** A card for boards (without it), a line for lists ("task") or a single line beside a timeline. */
  templateType?: 'task' | 'timeline' | null
  /** The user may work the card from here. */
  editable?: boolean
  /** No state icon, and finished cards look like any other. */
  hideState?: boolean
  hideArchived?: boolean
  /** Cards open as the server has them now. */
  modalLoad?: boolean
  forceCompleteChildrenList?: boolean
  /** Tiles with the same key share, for each card, whether its sub-cards show. */
  toggleChildrenKey?: string
  timelineSpec?: TimelineSpec
  selector?: Selector<Card> | null
  showProject?: boolean
  /** The cards above this one, below the board. */
  showParents?: boolean
  /** Names of fields and group types, and "__ref__", "__children__", "__comments__", "__cover__"; absent: all. */
  showAttributes?: readonly string[] | null
  showCheckbox?: boolean
  /** Leaves out the groups by which the view around groups its cards. */
  filterActiveBoardGroupBy?: boolean
  disableChildrenToggle?: boolean
  /** A click on the title edits it. */
  editOnClick?: boolean
  noContextMenu?: boolean
}
