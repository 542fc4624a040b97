import type { DateValue } from '@/app/common/dates/dateValue'

/** The stored texts of both ends. A date alone is the end of a range without a start. */
export const endsOf = (value?: DateValue | null): Exclude<DateValue, string> =>
  typeof value === 'string' ? { end: value } : (value ?? {})
