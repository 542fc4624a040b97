import type { Dayjs } from 'dayjs'
import dayjs from '@/app/common/dates/dayjs'
import type { DateRange } from '@/app/common/dates/specialDateRanges'

/** A day of the calendar, counted from 1 January 1970. Unlike instants, days know no time zone and no summer time. */
export type Day = number

/** Days in a row, with both ends. */
export interface Span {
  first: Day
  last: Day
}

const DAY = 86_400_000

export const dayFrom = (year: number, month: number, date: number): Day => Date.UTC(year, month, date) / DAY
export const dayOf = (date: Dayjs): Day => dayFrom(date.year(), date.month(), date.date())

export function partsOf(day: Day) {
  const utc = new Date(day * DAY)
  return { year: utc.getUTCFullYear(), month: utc.getUTCMonth(), date: utc.getUTCDate() }
}

/** When the day begins here. */
export function dateOf(day: Day): Dayjs {
  const { year, month, date } = partsOf(day)
  return dayjs(new Date(year, month, date))
}

export function spanOf({ start, end }: DateRange): Span {
  const [from, to] = [dayOf(start), dayOf(end)]
  return { first: Math.min(from, to), last: Math.max(from, to) }
}

export const isSameSpan = (a?: Span, b?: Span): boolean => a?.first === b?.first && a?.last === b?.last

export const joinSpans = (a?: Span, b?: Span): Span | undefined =>
  a && b ? { first: Math.min(a.first, b.first), last: Math.max(a.last, b.last) } : (a ?? b)
