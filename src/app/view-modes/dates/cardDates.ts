import { attributeTypeDate } from '@/app/attributes/types/date'
import { isMirror, targetIdOf } from '@/app/card/store/links'
import { parseDateRange, type DateValue } from '@/app/common/dates/dateValue'
import type { DateRange } from '@/app/common/dates/specialDateRanges'
import { promised } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Attribute, Card, Id } from '@/services/records'

/** The card that holds the values: for a mirror the one that it shows, unless that is gone or not here. */
export function realCard(card: Card): Card | null {
  if (!isMirror(card)) return card
  return card.broken_link ? null : services.cardStore.tryGet(targetIdOf(card))
}

export const dateValueOf = (card: Card, field: Pick<Attribute, 'id'>) =>
  card.attributes.find(({ id }) => id === field.id)?.value as DateValue | null | undefined

export const cardDateRange = (card: Card, field: Pick<Attribute, 'id'>): DateRange | undefined =>
  parseDateRange(dateValueOf(card, field))

/** A colleague may delete a card while it is being dragged: then the user is told where it went. */
export function outlivedDrag(cardId: Id): boolean {
  const { cardStore, swalService } = services
  const isHeld = cardStore.exists(cardId)
  if (!isHeld) void swalService.error(_('This card has been deleted'))
  return isHeld
}

/** Answers whether they were saved; if not, the user has been told why. */
export function writeCardDates(
  card: Card,
  field: Attribute,
  { start, end }: { start?: DateRange['start'] | null; end: DateRange['end'] },
): Promise<boolean> {
  const value = attributeTypeDate.formatRange(field, start, end, dateValueOf(card, field))
  return promised((done, failed) =>
    services.cardActions.setAttribute(card, field.id, value, done, failed),
  ).then(
    () => true,
    () => false,
  )
}
