import type { Selector } from '@/app/common/selector'
import type { Card } from '@/services/records'
import type { CardListProps } from '../card-list/cardListProps'
import type { CardDragSettings, GroupDragSettings } from '../cardEditing'

/** What sets the columns of a kanban apart from the same ones stacked as lists. */
export interface ColumnLayout {
  kind: 'column' | 'list'
  className: string
  /** Of the options of each. */
  prefix: string
  cardList: Pick<
    CardListProps,
    'scroller' | 'cardTemplateType' | 'forceCreatorLabelDisplay' | 'forceCompleteChildrenList'
  >
  cardDrag: CardDragSettings
  groupDrag: Omit<GroupDragSettings, 'level' | 'settled'>
}

/** What the slot "add-group" of a mode is told: it stands after the last group of each level. */
export interface AddGroupPlace {
  kind: 'column' | 'list' | 'matrix-column' | 'lane'
  level: number
  groupsCount: number
  /** Swimlanes have none. */
  selector?: Selector<Card>
  scrollToEnd: () => void
}

export const scrollToEnd = (viewport: HTMLElement, flow: 'row' | 'column'): void =>
  viewport.scrollTo(flow === 'row' ? { left: viewport.scrollWidth } : { top: viewport.scrollHeight })
