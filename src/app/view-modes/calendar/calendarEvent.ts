import type { Dayjs } from 'dayjs'
import type { Attribute, Card, Id } from '@/services/records'

export type EventField = Pick<Attribute, 'id'> & Partial<Attribute>

/** One date of a card, or a group, as a calendar shows it. Without a start it does not show. */
export interface CalendarEvent {
  id: Id
  title: string
  cardId?: Id
  attr?: EventField
  groupId?: Id
  groupTypeId?: number | null
  allDay: boolean
  start?: Dayjs
  /** Of whole days: the start of the day after the last. A single date has none. */
  end?: Dayjs
  editable: boolean
  startEditable?: boolean
  classNames: string[]
  borderColor?: string
}

export type EventDates = Pick<CalendarEvent, 'allDay' | 'start' | 'end'>

export interface PlacedCard {
  card: Card
  event: CalendarEvent
}

/** From the start of its first day to the start of the day after its last. */
export interface Period {
  start: Dayjs
  stop: Dayjs
}

export const isMidnight = (date: Dayjs): boolean => !date.hour() && !date.minute() && !date.second()
