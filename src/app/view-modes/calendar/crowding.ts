import { dayOf, type Day } from '../dates/days'
import type { EventDates, Period } from './calendarEvent'
import { daysOf } from './weeks'

/** Up to so many events, a period shows them all. */
const CROWD = 150

/** A day that holds more than it has room for. */
export interface CrowdedDay {
  day: Day
  /** How many events are left out; none when it is unfolded. */
  hidden: number
}

interface Room<Entry> {
  period: Period
  perDay: number
  /** The days that show all their events. */
  unfolded: ReadonlySet<Day>
  /** Shown however full its days are. */
  isKept: (entry: Entry) => boolean
}

/** In a crowd, each day shows only so many. */
export function thinOut<Entry extends { dates?: EventDates }>(
  entries: Entry[],
  { period, perDay, unfolded, isKept }: Room<Entry>,
): { shown: Entry[]; crowded: CrowdedDay[] } {
  if (entries.length <= CROWD) return { shown: entries, crowded: [] }
  const origin = dayOf(period.start)
  const days = Array.from({ length: dayOf(period.stop) - origin }, (_, index) => ({
    day: origin + index,
    shown: 0,
    hidden: 0,
  }))

  // Entries of the same dates are judged by the same days, which are found once.
  const alike = new Map<EventDates, Entry[]>()
  for (const entry of entries) {
    const { dates } = entry
    if (dates?.start && !alike.get(dates)?.push(entry)) alike.set(dates, [entry])
  }
  const stays = [...alike].map(([dates, entries]) => {
    const { first, last } = daysOf(dates)
    return { entries, own: days.slice(Math.max(first - origin, 0), Math.max(last + 1 - origin, 0)) }
  })
  // The long ones first: one full day would hide them on all their empty ones.
  stays.sort((a, b) => b.own.length - a.own.length)

  const shown: Entry[] = []
  for (const { entries, own } of stays) {
    const isUnfolded = own.some(({ day }) => unfolded.has(day))
    for (const entry of entries) {
      const shows = isUnfolded || isKept(entry) || own.every((day) => day.shown < perDay)
      for (const day of own) day[shows ? 'shown' : 'hidden']++
      if (shows) shown.push(entry)
    }
  }
  return { shown, crowded: days.filter(({ day, hidden }) => hidden || unfolded.has(day)) }
}
