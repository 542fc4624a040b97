import type { DateRange } from './specialDateRanges'

/** The range of the same length in days that follows, or with -1 the one before. */
export function moveRange({ start, end }: DateRange, direction: 1 | -1): DateRange {
  const days = direction * (end.startOf('day').diff(start.startOf('day'), 'day') + 1)
  return { start: start.add(days, 'day'), end: end.add(days, 'day') }
}
