/*
 * Checks reading, writing, labelling and moving of dates against a fixed clock in New York, five
 * hours behind UTC in early March, so that mixing up local time and UTC shows as a wrong day or
 * hour. One formatter and one list of named ranges serve all tests, while the hooks set zone and
 * clock around each. Expected texts are English until the last test changes the language.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { DateFormatter } from './dateFormatter'
import { formatDateRange, parseDate, parseDateRange } from './dateValue'
import dayjs from './dayjs'
import { moveRange } from './moveRange'
import { makeSpecialDateRanges } from './specialDateRanges'
import { translation } from '../translation'

const specialDateRanges = makeSpecialDateRanges()
const formatter = new DateFormatter({ specialDateRanges })
const zone = process.env.TZ

beforeEach(() => {
  // Comes before the clock is set, because `new Date(2024, 2, 6, 10)` reads its parts as local
  // time: 15:00 UTC here.
  process.env.TZ = 'America/New_York'
  // A Wednesday.
  vi.useFakeTimers({ now: new Date(2024, 2, 6, 10), toFake: ['Date'] })
})

afterEach(() => {
  process.env.TZ = zone
  vi.useRealTimers()
})

describe('values of date fields', () => {
  // A bare date is a whole local day, a written time is UTC: 02:00 on the 7th is 21:00 on the 6th.
  // Without a start, the range begins where it ends.
  it.each([
    ['2024-03-07', '2024-03-07 00:00:00', '2024-03-07 23:59:59'],
    [{ start: '2024-03-07', end: '2024-03-09' }, '2024-03-07 00:00:00', '2024-03-09 23:59:59'],
    [{ start: null, end: '2024-03-07 02:00:00' }, '2024-03-06 21:00:00', '2024-03-06 21:00:00'],
    [{ start: '2024-03-07', end: '2024-03-08T15:00:00' }, '2024-03-07 00:00:00', '2024-03-08 10:00:00'],
  ])('%j covers its local time', (value, start, end) => {
    const range = parseDateRange(value)!
    expect([range.start, range.end].map((date) => date.format('YYYY-MM-DD HH:mm:ss'))).toEqual([start, end])
  })

  it('finds no date in a relative text', () => {
    expect(parseDate('-1w')).toBeUndefined()
    expect(parseDateRange({ start: '+1d', end: '+3d' })).toBeUndefined()
  })

  it('writes times in UTC, and only where they matter', () => {
    const [day, evening] = [parseDate('2024-03-07')!, dayjs('2024-03-07T21:00')]
    expect(formatDateRange(null, day, true)).toEqual({ start: null, end: '2024-03-07' })
    expect(formatDateRange(day, evening, true)).toEqual({
      start: '2024-03-07 05:00:00',
      end: '2024-03-08 02:00:00',
    })
    // Days are local even without times: the evening is already the 8th in UTC, but stays the 7th.
    expect(formatDateRange(day, evening)).toEqual({ start: '2024-03-07', end: '2024-03-07' })
    // Nine in the evening in Los Angeles.
    const former = { start: null, end: '2024-03-06 05:00:00' }
    // The former value has a time, so the new one keeps its own, though it is midnight: 05:00 UTC.
    expect(formatDateRange(null, day, true, former)).toEqual({ start: null, end: '2024-03-07 05:00:00' })
    expect(formatDateRange(null, day, true, '2024-03-06')).toEqual({ start: null, end: '2024-03-07' })
  })
})

it('reads numbers as Unix seconds', () => {
  expect(formatter.format(0, 'LLL')).toBe('December 31, 1969 7:00 PM')
  expect(formatter.formatDate('2024-03-07')).toBe('Mar 7, 2024')
  expect(formatter.formatDate('2024-03-07', 'monthAndDay')).toBe('Mar 7')
})

// Hours do not decide: 23:30 tomorrow is 37.5 hours away and still soon, midnight half an hour
// later has no label.
it.each([
  ['2024-03-05T23:30', 'past'],
  ['2024-03-06', 'today'],
  ['2024-03-06T23:30', 'today'],
  ['2024-03-07T23:30', 'soon'],
  ['2024-03-08', undefined],
])('labels %s as %s, by the calendar', (date, label) => {
  expect(formatter.getDiffLabel(date)).toBe(label)
})

it('says a duration in its largest unit', () => {
  const say = formatter.formatSecondsIntervalToString.bind(formatter)
  // 90,061 seconds are a day, an hour, a minute and a second; all but the day is dropped.
  expect([90_061, 59, 3600, 0].map((seconds) => say(seconds))).toEqual([
    '1 day',
    '59 seconds',
    '1 hour',
    'less than a second',
  ])
  expect(say(30, 'minute')).toBe('less than a minute')
  expect(formatter.formatSeconds(null)).toBe('Unknown')
})

it('finds ranges by name and by their days', () => {
  const week = formatter.rangeToActiveRange('this_week')
  expect(week.start.format('LLLL')).toBe('Monday, March 4, 2024 12:00 AM')
  expect(week.end.format('LLLL')).toBe('Sunday, March 10, 2024 11:59 PM')
  const range = { start: dayjs('2024-03-01'), end: dayjs('2024-03-31') }
  // Only days are compared, so an end at midnight matches one at 23:59.
  expect(specialDateRanges.matches(range)?.name).toBe('this_month')
  expect(specialDateRanges.matches({ ...range, end: dayjs('2024-03-30') })).toBeUndefined()
  expect(formatter.rangeToActiveRange(null, 'last_thirty_days').start.isSame('2024-02-06', 'day')).toBe(true)
  // On a Sunday, the last seven days are this week.
  vi.setSystemTime(new Date(2024, 2, 10, 10))
  const lastDays = formatter.rangeToActiveRange('last_seven_days')
  // Both ranges run from March 4 to 10, and `this_week` comes first in the list: only the chosen
  // name decides for the other.
  expect(specialDateRanges.matches(lastDays, 'last_seven_days')?.name).toBe('last_seven_days')
})

// Counted in days, March would lead back to January 30; as a whole month it leads to February 1.
it.each([
  ['a week', '2024-03-11', '2024-03-17', '2024-03-04 to 2024-03-10'],
  ['a month', '2024-03-01', '2024-03-31', '2024-02-01 to 2024-02-29'],
  ['a quarter', '2024-01-01', '2024-03-31', '2023-10-01 to 2023-12-31'],
])('%s leads back to one like it', (_name, start, end, before) => {
  const moved = moveRange({ start: dayjs(start), end: dayjs(end).endOf('day') }, -1)
  expect([moved.start, moved.end].map((day) => day.format('YYYY-MM-DD')).join(' to ')).toBe(before)
})

it('knows clocks with AM and PM', async () => {
  expect(formatter.isLocaleDisplayAmPm()).toBe(true)
  // The hooks do not restore the language, so tests that expect English belong above this one.
  await translation.loadAndSet('de')
  expect([formatter.isLocaleDisplayAmPm(), formatter.format('2024-03-07', 'LL')]).toEqual([
    false,
    '7. März 2024',
  ])
})
