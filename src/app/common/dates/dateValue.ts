import type { Dayjs } from 'dayjs'
import dayjs from './dayjs'

/** What a date field holds: a date alone is the end of a range without a start. */
export type DateValue = string | { start?: string | null; end?: string | null }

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
  const { start: from, end: to } = typeof value === 'string' ? { end: value } : (value ?? {})
  const end = parseDate(to)
  if (!end || !to) return
  const start = parseDate(from) ?? end
  return {
    start: isDateOnly(from || to) ? start.startOf('day') : start,
    end: isDateOnly(to) ? end.endOf('day') : end,
  }
}

const isDayEdge = (date?: Dayjs | null) => !date || ['00:00', '23:59'].includes(date.format('HH:mm'))

/**
 * The stored form of a range. Times of day are kept, in UTC, where the field has them and one end needs it.
 */
export function formatDateRange(start: Dayjs | null | undefined, end: Dayjs, withTime = false) {
  const timed = withTime && !(isDayEdge(start) && isDayEdge(end))
  const write = (date: Dayjs) =>
    timed ? date.utc().format('YYYY-MM-DD HH:mm:ss') : date.format('YYYY-MM-DD')
  return { start: start ? write(start) : null, end: write(end) }
}
