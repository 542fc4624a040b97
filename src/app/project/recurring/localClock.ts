import dayjs from '@/app/common/dates/dayjs'
import { services } from '@/app/registry'
import type { LocalClock } from './recurrence'

/** With the offset of today, whatever it will be when the cards are created. */
export const localClock = (): LocalClock => ({
  offset: -new Date().getTimezoneOffset(),
  firstDay: services.dateFormatter.getFirstDayOfWeek(),
  isAmPm: services.dateFormatter.isLocaleDisplayAmPm(),
})

/** In full or at their shortest, as within a sentence, in the order of the language's week. */
export function weekdayNames(pattern: 'dddd' | 'dd'): string[] {
  const { dateFormatter } = services
  return Array.from({ length: 7 }, (_, index) =>
    dateFormatter.format(dayjs().day(dateFormatter.getFirstDayOfWeek() + index), pattern),
  )
}
