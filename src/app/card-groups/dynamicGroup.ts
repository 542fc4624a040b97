import type { CardStore } from '@/app/card/store/cardStore'
import type { OnRefused } from '@/app/common/records/write'
import { blankGroup } from '@/services/blankRecords'
import type { Card, CardGroup, FieldValue, OwnerRef } from '@/services/records'

/** A group of cards by a field's value or by a name. Whoever makes one says what its cards are and what drops do. */
export interface DynamicGroup extends CardGroup {
  is_dynamic: true
  /** The cards of the group, live. */
  getCardStore: (withArchived?: boolean, includeAllDescendants?: boolean) => CardStore | undefined
  /** With `append`, the card keeps its other values, if the field takes several. */
  handleCardEnter: (card: Card, append?: boolean, done?: () => void, failed?: OnRefused) => void
  handleCardLeave: (card: Card, done?: () => void, failed?: OnRefused) => void
  attribute_id?: number
  attribute_value?: unknown
  /** Whether a card with this entry of the field is in the group. */
  holds?: (entry: FieldValue) => boolean
  match_ungrouped?: boolean
}

export const dynamicGroup = (
  item: Partial<DynamicGroup>,
  parent: Card | null,
  owner: OwnerRef | undefined,
  position: number,
): Omit<DynamicGroup, 'id'> => ({
  ...blankGroup(),
  title: 'dynamic',
  type_id: null,
  scope: 'project',
  owner,
  parent_id: parent?.id ?? null,
  position,
  is_dynamic: true,
  getCardStore: () => undefined,
  handleCardEnter: () => {},
  handleCardLeave: () => {},
  ...item,
})

export const isDynamic = (group: CardGroup): group is DynamicGroup => 'is_dynamic' in group
