import type { DateValue } from '@/app/common/dates/dateValue'
import { services } from '@/app/registry'
import type { Attribute, Card, FieldValue } from '@/services/records'
import { remembering } from '../dates/remembering'
import type { CalendarEvent, EventDates, EventField, Period, PlacedCard } from './calendarEvent'
import { eventDates } from './calendarWidget'

interface Placing {
  period: Period
  /** Absent: the date fields that each card holds. */
  fieldIds?: readonly Attribute['id'][]
  editable: boolean
}

/** Of thousands of cards a few dozen show: an event is made when it is asked for. */
class Placed implements PlacedCard {
  constructor(
    readonly card: Card,
    private readonly editable: boolean,
    private readonly date?: { field: EventField; dates: EventDates },
  ) {}

  get dates(): EventDates | undefined {
    return this.date?.dates
  }

  get event(): CalendarEvent {
    const event = services.calendarWidget.cardToEvent(this.card, this.date?.field, this.dates)
    event.editable &&= this.editable
    return event
  }
}

/** An event for each date in the period, and one for each card without any date. Other cards are in neither list. */
export function placeCards(cards: readonly Card[], { period, fieldIds, editable }: Placing) {
  const scheduled: Placed[] = []
  const unscheduled: Placed[] = []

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
    let [hasField, isDated] = [!!fieldIds?.length, false]
    for (const entry of card.attributes) {
      if (!isRead(entry)) continue
      hasField = true
      const value = entry.value as DateValue | null
      const found =
        value && values(typeof value === 'string' ? value : `${value.start} ${value.end}`, () => read(value))
      if (!found) continue
      isDated = true
      if (!found.shows) continue
      const { id } = entry
      const field = fields(String(id), () => services.cardModelStore.getAttribute(id) ?? { id })
      scheduled.push(new Placed(card, editable, { field, dates: found.dates }))
    }
    if (hasField && !isDated) unscheduled.push(new Placed(card, editable))
  }
  return { scheduled, unscheduled }
}
