import type { Dayjs } from 'dayjs'
import type { Attribute, Card, CardGroup, Id } from '@/services/records'
import type { CalendarEvent, PlacedCard } from './calendarEvent'

declare module '@/app/screen' {
  interface ScreenEvents {
    /** To a calendar whose `eventSource` has other events by now. */
    calendarUpdateEvents: []
  }
}

export interface CalendarWidgetProps {
  cards?: readonly Card[]
  groups?: readonly CardGroup[]
  /** Absent: the date fields that each card holds. */
  cardDateAttributeIds?: readonly Attribute['id'][]
  /** Both of the next two. */
  editable?: boolean
  cardsEditable?: boolean
  groupsEditable?: boolean
  /** Takes elements from outside. */
  droppable?: boolean
  selectableDates?: boolean
  /** The card that the keyboard has come to. */
  selectedCardId?: Id
  icalendarFeed?: (found: (address: string) => void) => unknown
  /** Takes the place of `cards` and `groups`. */
  eventSource?: (start: Dayjs, stop: Dayjs, tz: string, show: (events: CalendarEvent[]) => void) => void
  onSelect?: (event: CalendarEvent) => void
  /** A single date has no start; the end of whole days is exclusive. The event stays put until the answer settles. */
  onChange?: (startDate: Dayjs | undefined, endDate: Dayjs, event: CalendarEvent) => unknown
  onEventSourceUpdate?: (scheduled: PlacedCard[], unscheduled: PlacedCard[]) => void
  onDayClick?: (date: Dayjs) => void
  /** The days stay marked until the answer settles. */
  onDateSelected?: (start: Dayjs, stop: Dayjs, event: UIEvent | null) => unknown
}
