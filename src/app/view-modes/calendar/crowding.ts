import type { Dayjs } from 'dayjs'
import { isMidnight, type CalendarEvent, type Period } from './calendarEvent'

/** Up to so many events, a period shows them all. */
const CROWD = 150

/** A day that holds more than it has room for. */
export interface CrowdedDay {
  /** Counted from the start of the period. */
  index: number
  /** How many events are left out; none when it is unfolded. */
  hidden: number
}

export interface Room {
  period: Period
  perDay: number
  /** The days that show all their events, by index. */
  unfolded: ReadonlySet<number>
  /** Shown however full its days are. */
  isKept: (event: CalendarEvent) => boolean
}

/** Counts by the calendar, whatever the length of a day. */
const dayOf = (date: Dayjs) => Date.UTC(date.year(), date.month(), date.date()) / 86_400_000

/** The library lays out even the events that it hides: in a crowd it gets only those that show. */
export function thinOut(events: CalendarEvent[], { period, perDay, unfolded, isKept }: Room) {
  if (events.length <= CROWD) return { shown: events, crowded: [] }
  const origin = dayOf(period.start)
  const days = Array.from({ length: dayOf(period.stop) - origin }, (_, index) => ({
    index,
    shown: 0,
    hidden: 0,
  }))

  const shown = events.filter((event) => {
    if (!event.start) return false
    const first = dayOf(event.start) - origin
    const last = event.end
      ? Math.max(dayOf(event.end) - Number(isMidnight(event.end)) - origin, first)
      : first
    const own = days.slice(Math.max(first, 0), Math.max(last + 1, 0))
    const shows =
      isKept(event) || own.some(({ index }) => unfolded.has(index)) || own.every((day) => day.shown < perDay)
    for (const day of own) day[shows ? 'shown' : 'hidden']++
    return shows
  })
  const crowded: CrowdedDay[] = days.filter(({ index, hidden }) => hidden || unfolded.has(index))
  return { shown, crowded }
}
