import type { ProjectTask } from '@/services/records'

export type Frequency = 'daily' | 'weekly' | 'monthly'

/** A schedule as the user sees it: in the time zone of the device and the week of the language. */
export interface Recurrence {
  frequency: Frequency
  /** 0 is the first day of the language's week. */
  weekdays: number[]
  monthdays: number[]
  /** Two digits; "12", "01" to "11" where the language has AM and PM. */
  hour: string
  minutes: string
  amPm: 'AM' | 'PM'
}

/** The same as the server keeps it: in UTC, with Monday as day 0. */
export type Schedule = Pick<ProjectTask, 'recurrence' | 'recurring_time'>

export interface LocalClock {
  /** Minutes ahead of UTC. */
  offset: number
  /** 0 is Sunday. */
  firstDay: number
  isAmPm: boolean
}

const minutesPerDay = 24 * 60

export const twoDigits = (value: number): string => String(value).padStart(2, '0')

const wrap = (value: number, length: number) => ((value % length) + length) % length
const shiftMonthday = (day: number, days: number) => wrap(day - 1 + days, 31) + 1

/** A time of day in another zone, and whether it is the day before (-1) or after (1) there. */
function shiftTime(hour: number, minutes: number, offset: number) {
  const total = hour * 60 + minutes + offset
  const ofDay = wrap(total, minutesPerDay)
  return { hour: Math.floor(ofDay / 60), minutes: ofDay % 60, days: Math.floor(total / minutesPerDay) }
}

function inUtc({ hour, minutes, amPm }: Recurrence, { offset, isAmPm }: LocalClock) {
  const ofDay = isAmPm ? (Number(hour) % 12) + (amPm === 'PM' ? 12 : 0) : Number(hour)
  return shiftTime(ofDay, Number(minutes), -offset)
}

/** Far from midnight in UTC too, from Alaska to Moscow: the days stay the same when the clocks change. */
const PROPOSED = '09:00'

export function readSchedule(
  { recurrence, recurring_time }: Partial<Schedule>,
  clock: LocalClock,
): Recurrence {
  const isNew = recurring_time === undefined
  const [hour, minutes] = (isNew ? PROPOSED : (recurring_time ?? '00:00')).split(':').map(Number)
  const local = shiftTime(hour, minutes, isNew ? 0 : clock.offset)
  const read: Recurrence = {
    frequency: 'weekly',
    weekdays: [0],
    monthdays: [1],
    hour: twoDigits(clock.isAmPm ? local.hour % 12 || 12 : local.hour),
    minutes: twoDigits(local.minutes),
    amPm: clock.isAmPm && local.hour > 11 ? 'PM' : 'AM',
  }
  const days = recurrence?.match(/\d+/g)?.map(Number) ?? []
  if (recurrence === 'daily') return { ...read, frequency: 'daily', weekdays: [] }
  if (recurrence?.includes('weekly'))
    return { ...read, weekdays: days.map((day) => wrap(day + local.days + 1 - clock.firstDay, 7)) }
  if (recurrence?.includes('monthly'))
    return { ...read, frequency: 'monthly', monthdays: days.map((day) => shiftMonthday(day, local.days)) }
  return read
}

export function writeSchedule(chosen: Recurrence, clock: LocalClock): Schedule {
  const { hour, minutes, days } = inUtc(chosen, clock)
  const tokens = {
    daily: ['daily'],
    weekly: chosen.weekdays.map((day) => `weekly:${wrap(day + days - 1 + clock.firstDay, 7)}`),
    monthly: chosen.monthdays.map((day) => `monthly:${shiftMonthday(day, days)}`),
  }
  return {
    recurrence: tokens[chosen.frequency].join(),
    recurring_time: `${twoDigits(hour)}:${twoDigits(minutes)}:00`,
  }
}

/** Whether short months lack one of its days, here or in UTC, where the night of the 1st may still be the 31st. */
export function skipsShortMonths(chosen: Recurrence, clock: LocalClock): boolean {
  const { days } = inUtc(chosen, clock)
  return (
    chosen.frequency === 'monthly' &&
    chosen.monthdays.some((day) => day > 28 || shiftMonthday(day, days) > 28)
  )
}
