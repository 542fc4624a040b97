import type { DateValue } from '@/app/common/dates/dateValue'
import { services } from '@/app/registry'
import type { Attribute, Card, FieldValue } from '@/services/records'
import { remembering } from '../dates/remembering'
import type { CalendarEvent, EventField, Period, PlacedCard } from './calendarEvent'
import { eventDates } from './calendarWidget'

interface Placing {
  period: Period
  /** Absent: the date fields that each card holds. */
  fieldIds?: readonly Attribute['id'][]
  editable: boolean
}

/** An event for each date in the period, and one for each card without any date. Other cards are in neither list. */
export function placeCards(cards: readonly Card[], { period, fieldIds, editable }: Placing) {
  const { calendarWidget, cardModelStore } = services
  const scheduled: PlacedCard[] = []
  const undated: Card[] = []
  function place(card: Card, event: CalendarEvent): PlacedCard {
    event.editable &&= editable
    return { card, event }
  }

  const isRead = ({ id, type }: FieldValue) => fieldIds?.includes(id) ?? type === 'date'
  function read(value: DateValue) {
    const dates = eventDates(value)
    const { start, end } = dates
    if (!start) return undefined
    const isPast = end && dates.allDay ? end <= period.start : (end ?? start) < period.start
    return { dates, shows: !isPast && start < period.stop }
  }
  // Thousands of cards share a few fields and days.
  const [fields, values] = [remembering<EventField>(), remembering<ReturnType<typeof read>>()]

  for (const card of cards) {
    const entries = card.attributes.filter(isRead)
    let isDated = false
    for (const { id, value: stored } of entries) {
      const value = stored as DateValue | null
      const found =
        value && values(typeof value === 'string' ? value : `${value.start} ${value.end}`, () => read(value))
      if (!found) continue
      isDated = true
      if (!found.shows) continue
      const field = fields(String(id), () => cardModelStore.getAttribute(id) ?? { id })
      scheduled.push(place(card, calendarWidget.cardToEvent(card, field, found.dates)))
    }
    if (!isDated && (fieldIds ?? entries).length) undated.push(card)
  }
  return {
    scheduled,
    /** Made when asked for: the days are drawn without them. */
    get unscheduled() {
      return undated.map((card) => place(card, calendarWidget.cardToEvent(card)))
    },
  }
}
