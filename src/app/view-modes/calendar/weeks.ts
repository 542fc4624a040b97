import { dayFrom, dayOf, partsOf, type Day, type Span } from '../dates/days'
import { isMidnight, type CalendarEvent, type EventDates } from './calendarEvent'

/** From 1 for Monday to 7 for Sunday. */
export const isoWeekday = (day: Day): number => ((day + 3) % 7) + 1

/** The first days of the weeks that a month touches, or of the single week around a day. */
export function weeksAround(day: Day, unit: 'month' | 'week', firstWeekday: number): Day[] {
  const weekOf = (one: Day) => one - ((isoWeekday(one) - firstWeekday + 7) % 7)
  if (unit === 'week') return [weekOf(day)]
  const { year, month } = partsOf(day)
  const weeks: Day[] = []
  for (let week = weekOf(dayFrom(year, month, 1)); week < dayFrom(year, month + 1, 1); week += 7)
    weeks.push(week)
  return weeks
}

/** The days on which dates show. Those that end at midnight don't reach the day that begins then. */
export function daysOf({ start, end }: EventDates): Span {
  const first = dayOf(start!)
  return { first, last: end ? Math.max(dayOf(end) - Number(isMidnight(end)), first) : first }
}

/** The part of an event that lies in one week. */
export interface Segment {
  event: CalendarEvent
  /** How many days it covers. */
  days: number
  /** Counted from the top. */
  lane: number
  isStart: boolean
  isEnd: boolean
}

export interface Week {
  lanes: number
  /** On each day, what begins there, or goes on there from the week before. */
  days: Segment[][]
}

type Entry = Span & { event: CalendarEvent }

/** Groups at the top, then the early ones, and the long ones first. */
const inOrder = (a: Entry, b: Entry) =>
  Number(a.event.groupId === undefined) - Number(b.event.groupId === undefined) ||
  a.first - b.first ||
  b.last - a.last ||
  +a.event.start! - +b.event.start! ||
  a.event.title.localeCompare(b.event.title)

/** Finds a place for each event, so that it keeps its height from day to day. */
export function layOut(events: readonly CalendarEvent[], weeks: readonly Day[]): Week[] {
  const entries = events.map((event): Entry => ({ event, ...daysOf(event) })).sort(inOrder)
  return weeks.map((monday) => {
    const days: Segment[][] = Array.from({ length: 7 }, () => [])
    /** The days on which each lane is taken, a bit for each. */
    const lanes: number[] = []
    for (const { event, first, last } of entries) {
      const [from, to] = [Math.max(first - monday, 0), Math.min(last - monday, 6)]
      if (from > to) continue
      const bits = (2 << to) - (1 << from)
      const free = lanes.findIndex((taken) => !(taken & bits))
      const lane = free < 0 ? lanes.length : free
      lanes[lane] |= bits
      const [isStart, isEnd] = [first >= monday, last <= monday + 6]
      days[from].push({ event, lane, days: to - from + 1, isStart, isEnd })
    }
    return { lanes: lanes.length, days }
  })
}

/** Where the clocks are put forward, a start in the missing hour may pass its end. */
const ordered = ({ allDay, start, end }: EventDates): EventDates => ({
  allDay,
  start,
  end: end && end < start! ? start : end,
})

/** The same event some days later, or earlier. */
export const moveBy = (days: number, { allDay, start, end }: EventDates): EventDates =>
  ordered({
    allDay,
    start: (allDay ? start!.startOf('day') : start!).add(days, 'day'),
    end: end?.add(days, 'day'),
  })

/** The same event with another last day, which is never before its first. */
export function endOn(last: Day, dates: EventDates): EventDates {
  const { allDay, start } = moveBy(0, dates)
  const span = daysOf(dates)
  const end = dates.end ?? (allDay ? start!.add(1, 'day') : start!)
  return ordered({ allDay, start, end: end.add(Math.max(last, span.first) - span.last, 'day') })
}
