import type { Dayjs } from 'dayjs'

/** What a date picker offers and how it behaves. */
export interface DatePickerOptions {
  /** The chosen day, or where the chosen range begins; false for none. */
  startDate?: Dayjs | false | null
  endDate?: Dayjs | false | null
  /** One day or a range, whatever the picker's `range` says. */
  singleDatePicker?: boolean
  /** Of the week, from 0 for Sunday. */
  firstDay?: 0 | 1 | 2 | 3 | 4 | 5 | 6
  timePicker?: boolean
  timePicker24Hour?: boolean
  timePickerSeconds?: boolean
  /** A pick counts at once. Without it, as by default with times of day, the user confirms it. */
  autoApply?: boolean
  /** What is picked counts when the calendar goes, unless by Escape. A first day is the whole range then. */
  keepsPick?: boolean
  /** Ranges offered by name. */
  ranges?: Record<string, [start: Dayjs, end: Dayjs]>
  /** The shortest and the longest range, in days. */
  minRange?: number
  maxRange?: number
  /** Days that cannot be picked. */
  isInvalidDate?: (day: Dayjs) => boolean
}
