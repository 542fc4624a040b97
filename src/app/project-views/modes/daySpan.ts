import type { DateRange } from '@/app/common/dates/specialDateRanges'
import { services } from '@/app/registry'
import type { StreamItem } from '@/services/records'

/** In Unix seconds, both ends included. */
export interface Span {
  start: number
  end: number
}

/** The whole days that a range touches. */
export const daySpan = ({ start, end }: DateRange): Span => ({
  start: start.startOf('day').unix(),
  end: end.endOf('day').unix(),
})

export function liesIn({ start, end }: Span, { date }: StreamItem): boolean {
  const seconds = typeof date === 'number' ? date : services.dateFormatter.parseTimestamp(date).unix()
  return seconds >= start && seconds <= end
}
