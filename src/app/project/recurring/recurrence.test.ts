/*
 * Checks the conversion between local schedules and those in UTC, mostly where the shift crosses
 * midnight and moves the days as well. Clocks are passed in, so the results do not depend on the
 * device's time zone.
 */
import { expect, it } from 'vitest'
import { readSchedule, skipsShortMonths, writeSchedule, type LocalClock, type Recurrence } from './recurrence'

const clockAt = (hours: number, more: Partial<LocalClock> = {}): LocalClock => ({
  offset: hours * 60,
  firstDay: 1,
  isAmPm: false,
  ...more,
})
const chosen = (changes: Partial<Recurrence>): Recurrence => ({ ...readSchedule({}, clockAt(0)), ...changes })
const monthly = (monthdays: number[], hour: string) => chosen({ frequency: 'monthly', monthdays, hour })

// Each row is written and then read back. In the first, 01:00 less two hours is 23:00 on the day
// before, so Monday, day 0, wraps round to 6.
it.for<[string, LocalClock, Recurrence, string, string]>([
  ['Monday night is still Sunday in UTC', clockAt(2), chosen({ hour: '01' }), 'weekly:6', '23:00:00'],
  [
    'a week that begins on Sunday, west of UTC',
    clockAt(-5, { firstDay: 0 }),
    chosen({ weekdays: [1, 6], hour: '22' }),
    'weekly:1,weekly:6',
    '03:00:00',
  ],
  ['half an hour off', clockAt(5.5), chosen({ hour: '05', minutes: '15' }), 'weekly:6', '23:45:00'],
  ['the 1st, east', clockAt(1), monthly([1, 15], '00'), 'monthly:31,monthly:14', '23:00:00'],
  ['the 31st, west', clockAt(-3), monthly([31], '23'), 'monthly:1', '02:00:00'],
  [
    'noon with AM and PM',
    clockAt(1, { isAmPm: true }),
    chosen({ frequency: 'daily', weekdays: [], hour: '12', minutes: '15', amPm: 'PM' }),
    'daily',
    '11:15:00',
  ],
])('writes a schedule in UTC and reads it back: %s', ([, clock, local, recurrence, recurring_time]) => {
  expect(writeSchedule(local, clock)).toEqual({ recurrence, recurring_time })
  expect(readSchedule({ recurrence, recurring_time }, clock)).toEqual(local)
})

it('reads a prefix written once, no time as midnight UTC, and proposes a morning', () => {
  // Midnight less four hours is 20:00 the day before: days 0 and 4 become 6 and 3.
  expect(readSchedule({ recurrence: 'weekly:0,4', recurring_time: null }, clockAt(-4))).toEqual(
    chosen({ weekdays: [6, 3], hour: '20' }),
  )
  // A missing time, unlike null, means a new schedule, and its 09:00 is not shifted by the offset.
  expect(readSchedule({}, clockAt(-4))).toMatchObject({ frequency: 'weekly', weekdays: [0], hour: '09' })
})

it('warns of days that short months lack, here or in UTC', () => {
  const choices = [monthly([2, 28], '12'), monthly([29], '00'), monthly([1], '00'), monthly([1], '01')]
  // At UTC+1, midnight on the 1st is 23:00 on the 31st in UTC, so it warns; 01:00 is still the 1st
  // there.
  expect(choices.map((choice) => skipsShortMonths(choice, clockAt(1)))).toEqual([false, true, true, false])
})
