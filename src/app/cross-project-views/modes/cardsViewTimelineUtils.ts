/*
 * Turns cards into timeline objects when the date field is chosen by name, so that a group of
 * fields goes in and each card is read in the one it offers.
 */
import { cardsByParent } from '@/app/view-modes/timeline/cardsByParent'
import {
  dateRangeOperations,
  offeredField,
  toTimelineObject,
  toTimelineObjects,
} from '@/app/view-modes/timeline/timelineUtils'
import type { Attribute, Card } from '@/services/records'
import type { NamedAttributeGroup } from '../NamedAttributeGroup'

declare module '@/app/registry' {
  interface Services {
    cardsViewTimelineUtils: typeof cardsViewTimelineUtils
  }
}

type Named = NamedAttributeGroup | null | undefined

/**
 * A card passes only if it offers one of the group's fields; without a group none does.
 */
const filterCardsPredicate = (card: Card | null | undefined, named: Named): boolean =>
  !!card && !!named && !!offeredField(card, named.toArray())

export const cardsViewTimelineUtils = {
  ...dateRangeOperations,
  filterCardsPredicate,
  filterCards: (cards: readonly Card[] | null | undefined, named: Named): Card[] =>
    cards?.filter((card) => filterCardsPredicate(card, named)) ?? [],
  // Takes one field rather than a group. With `dateRangeOnly` the lookup of child cards is left
  // out.
  _convertCardToTimelineObject: (card: Card, field: Attribute, withArchived = false, dateRangeOnly = false) =>
    toTimelineObject(card, field, dateRangeOnly ? undefined : cardsByParent(withArchived)),
  convertCardsToTimelineObjects: (cards: readonly Card[], named: Named, withArchived = false) =>
    toTimelineObjects(cards, named?.toArray() ?? [], withArchived),
}
