import type { Dayjs } from 'dayjs'

/** A cell of the month. */
export interface CalendarDay {
  /** Day of the month. */
  number: number
  isCurrentMonth: boolean
  isToday: boolean
  date: Dayjs
}
