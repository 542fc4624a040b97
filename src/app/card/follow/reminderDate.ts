import dayjs from '@/app/common/dates/dayjs'

export interface ReminderTime {
  /** Empty while the field is. */
  span: number | ''
  spanUnit: 'minutes' | 'hours' | 'days' | 'weeks'
  hours: string
  minutes: string
  /** Stays "AM" where the day has 24 hours. */
  amPm: 'AM' | 'PM'
}

export const hasTimeOfDay = ({ spanUnit }: ReminderTime): boolean =>
  spanUnit === 'days' || spanUnit === 'weeks'

/** So long from now, as the server takes it. */
export function reminderDate(time: ReminderTime): string {
  const { span, spanUnit, hours, minutes, amPm } = time
  let date = dayjs().add(Math.round(Math.abs(span || 0)), spanUnit)
  if (hasTimeOfDay(time)) date = date.hour(Number(hours) + (amPm === 'PM' ? 12 : 0)).minute(Number(minutes))
  return date.utc().format('YYYY-MM-DD HH:mm:00')
}
