/*
 * Works out the days that cards and their sub-cards cover, and packs them into plain objects.
 * `toTimelineObjects` groups the stored cards by parent once, picks a field for each given card
 * and hands both to `toTimelineObject`, which gathers the dates of everything below. Missing dates
 * are allowed throughout and come out as null.
 */
import type { DateRange } from '@/app/common/dates/specialDateRanges'
import { services } from '@/app/registry'
import type { Attribute, Card } from '@/services/records'
import { cardDateRange, realCard } from '../dates/cardDates'
import { cardsByParent } from './cardsByParent'
import { isSameSpan, spanOf } from '../dates/days'

type Range = DateRange | null | undefined

/**
 * The span from the earliest start to the latest end, gaps included: 1–5 March, nothing and 8–9
 * March give 1–9 March. Missing ranges are skipped, and null comes back when there is none.
 */
function getMinMaxFromDateRanges(ranges: readonly Range[]): DateRange | null {
  return ranges.reduce<DateRange | null>((all, range) => {
    if (!all || !range) return all ?? range ?? null
    const start = range.start.isBefore(all.start) ? range.start : all.start
    return { start, end: range.end.isAfter(all.end) ? range.end : all.end }
  }, null)
}

/**
 * Null when the card has no real card behind it or no dates in the field.
 */
function rangeOf(card: Card, field: Attribute): DateRange | null {
  const real = realCard(card)
  return (real && cardDateRange(real, field)) ?? null
}

/** What the services of both hosts tell plug-ins about dates. */
export const dateRangeOperations = {
  // Compares the spans, not the date objects. Null and undefined count as equal, a range and a
  // missing one do not.
  isDateRangesEqual: (a: Range, b: Range): boolean => (a && b ? isSameSpan(spanOf(a), spanOf(b)) : !a && !b),
  getMinMaxFromDateRanges,
  extractCardDateRangeFromAttribute: rangeOf,
}

/** The first of the fields that the card's type has. */
export function offeredField(card: Card, fields: readonly Attribute[]): Attribute | undefined {
  const real = realCard(card)
  return fields.find((field) => !!real && services.cardModelStore.isAttributeAvailableForCard(real, field))
}

/**
 * Without `byParent`, sub-cards are not looked up: both `descendantsDateRange` and
 * `globalDateRange` are then null, even if the card has dates.
 */
export function toTimelineObject(card: Card, field: Attribute, byParent?: ReturnType<typeof cardsByParent>) {
  // Each child is followed by its own descendants: children B and C, with D below B, give B, D, C.
  // The recursion ends only if no card is its own ancestor.
  const below = ({ id }: Card): Card[] =>
    byParent?.get(id)?.flatMap((child) => [child, ...below(child)]) ?? []
  const dateRange = rangeOf(card, field)
  // Sub-cards hang below the real card, whereas `id` and `parent_id` further down are those of the
  // card passed in.
  const descendantsDateRange = getMinMaxFromDateRanges(
    below(realCard(card) ?? card).map((one) => rangeOf(one, field)),
  )
  const globalDateRange = byParent ? getMinMaxFromDateRanges([dateRange, descendantsDateRange]) : null
  const { id, parent_id } = card
  return { id: `card_${id}`, _card: card, parent_id, dateRange, descendantsDateRange, globalDateRange }
}

export function toTimelineObjects(
  cards: readonly Card[],
  fields: readonly Attribute[],
  withArchived: boolean,
) {
  const byParent = cardsByParent(withArchived)
  // Cards whose type has none of the fields are left out; one that has the field but no date
  // stays, with a null `dateRange`.
  return cards.flatMap((card) => {
    const field = offeredField(card, fields)
    return field ? [toTimelineObject(card, field, byParent)] : []
  })
}
