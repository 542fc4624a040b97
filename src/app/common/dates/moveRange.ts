import type { DateRange } from './specialDateRanges'

/** The range of the same length that follows, or with -1 the one before: in days, but whole months lead to whole months. */
export function moveRange({ start, end }: DateRange, direction: 1 | -1): DateRange {
  if (start.date() === 1 && end.add(1, 'day').date() === 1) {
    const months = direction * (end.diff(start.startOf('month'), 'month') + 1)
    return { start: start.add(months, 'month'), end: end.add(months, 'month').endOf('month') }
  }
  const days = direction * (end.startOf('day').diff(start.startOf('day'), 'day') + 1)
  return { start: start.add(days, 'day'), end: end.add(days, 'day') }
}
