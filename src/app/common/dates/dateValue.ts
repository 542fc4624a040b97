import type { Dayjs } from 'dayjs'
import dayjs from './dayjs'

/** What a date field holds: a date alone is the end of a range without a start. */
export type DateValue = string | { start?: string | null; end?: string | null }

/** The stored texts of both ends. */
export const endsOf = (value?: DateValue | null): Exclude<DateValue, string> =>
  typeof value === 'string' ? { end: value } : (value ?? {})

/** "YYYY-MM-DD": this day of the calendar, in every time zone. */
export const isDateOnly = (text: string): boolean => /^\d{4}-\d\d-\d\d$/.test(text)

/** The local time that a stored text means. A relative one ("+3d") is no date. */
export function parseDate(text: string | null | undefined): Dayjs | undefined {
  if (!text || /^[+-]/.test(text)) return
  const date = isDateOnly(text) ? dayjs(text) : dayjs.utc(text).local()
  return date.isValid() ? date : undefined
}

/** The time that a value covers. Days without a time of day count from their first to their last instant. */
export function parseDateRange(
  value: DateValue | null | undefined,
): { start: Dayjs; end: Dayjs } | undefined {
  const { start: from, end: to } = endsOf(value)
  const end = parseDate(to)
  if (!end || !to) return
  const start = parseDate(from) ?? end
  return {
    start: isDateOnly(from || to) ? start.startOf('day') : start,
    end: isDateOnly(to) ? end.endOf('day') : end,
  }
}

const isDayEdge = (date?: Dayjs | null) => !date || ['00:00', '23:59'].includes(date.format('HH:mm'))

const DAY = 'YYYY-MM-DD'
const MOMENT = 'YYYY-MM-DD HH:mm:ss'

/** How a date is stored: with its time of day where the field has times and the date needs one, or is forced to. */
export const storedFormat = (date: Dayjs | null | undefined, withTime = false, force = false): string =>
  withTime && (force || !isDayEdge(date)) ? MOMENT : DAY

/** The stored form of a date. Times of day are in UTC. */
export function formatStoredDate(date: Dayjs, withTime = false, force = false): string {
  const format = storedFormat(date, withTime, force)
  return (format === MOMENT ? date.utc() : date).format(format)
}

/** Midnight here is a time of day elsewhere, unless the value is of whole days. */
const hasTimeAtDayEdge = (value?: DateValue | null) =>
  [endsOf(value).start, endsOf(value).end].some((text) => {
    const date = parseDate(text)
    return date && !isDateOnly(text!) && isDayEdge(date)
  })

/**
 * The stored form of a range: when one end needs its time of day, both have it. A time that `former`, the value that is
 * changed, has at the edge of a day is kept.
 */
export function formatDateRange(
  start: Dayjs | null | undefined,
  end: Dayjs,
  withTime = false,
  former?: DateValue | null,
) {
  const force = !(isDayEdge(start) && isDayEdge(end)) || hasTimeAtDayEdge(former)
  const write = (date: Dayjs) => formatStoredDate(date, withTime, force)
  return { start: start ? write(start) : null, end: write(end) }
}
