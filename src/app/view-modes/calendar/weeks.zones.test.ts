/*
 * Checks the pure date arithmetic behind the calendar: which weeks show, how events share lanes,
 * and what dates a move or a stretch gives. Results are turned into short strings, so that a
 * failing case can be read as it stands. Months are counted from 0 in `dayFrom`, but from 1 in the
 * date strings.
 */
import { afterEach, describe, expect, it, vi } from 'vitest'
import dayjs from '@/app/common/dates/dayjs'
import { dateOf, dayFrom, type Day } from '../dates/days'
import type { CalendarEvent, EventDates } from './calendarEvent'
import { endOn, layOut, moveBy, weeksAround } from './weeks'

// Otherwise the time zone set in one test would carry over into the next.
afterEach(() => void vi.unstubAllEnvs())

const text = (day: Day) => dateOf(day).format('MM-DD')

// February 2021 starts on a Monday and fills exactly four weeks; December needs month 12 to roll
// over into January.
it.each([
  [dayFrom(2021, 1, 10), 'month', '02-01 02-08 02-15 02-22'],
  [dayFrom(2026, 7, 31), 'month', '07-27 08-03 08-10 08-17 08-24 08-31'],
  [dayFrom(2026, 11, 27), 'month', '11-30 12-07 12-14 12-21 12-28'],
  [dayFrom(2027, 0, 1), 'week', '12-28'],
] as const)('the weeks around day %i, by the %s', (day, unit, expected) => {
  expect(weeksAround(day, unit, 1).map(text).join(' ')).toBe(expected)
})

describe('laying out', () => {
  // The end is exclusive: b, from the 5th to the 7th, covers two days.
  const event = (title: string, start: string, end?: string) =>
    ({ id: title, title, allDay: true, start: dayjs(start), end: end && dayjs(end) }) as CalendarEvent

  it('keeps an event in its lane, and fills the gaps below the longer ones', () => {
    const events = [
      event('c', '2024-03-06'),
      event('b', '2024-03-05', '2024-03-07'),
      event('a', '2024-03-01', '2024-03-06'),
      event('d', '2024-03-08', '2024-03-12'),
      { ...event('milestone', '2024-03-07'), groupId: 1 },
      event('elsewhere', '2024-03-18'),
    ]
    const weeks = layOut(events, [dayFrom(2024, 2, 4), dayFrom(2024, 2, 11)])
    const drawn = weeks.map(({ lanes, days }) => [
      lanes,
      ...days.flatMap((segments, index) =>
        segments.map((one) => {
          // A missing bracket means that the event goes on in the neighbouring week.
          const ends = `${one.isStart ? '[' : ''}${one.event.title}${one.isEnd ? ']' : ''}`
          return `${ends} on ${index}, lane ${one.lane}, days ${one.days}`
        }),
      ),
    ])
    // The milestone is placed first, being a group. Then a takes days 0 and 1 of lane 0, so b, on
    // 1 and 2, drops to lane 1, and c fits behind a.
    expect(drawn).toEqual([
      [
        2,
        'a] on 0, lane 0, days 2',
        '[b] on 1, lane 1, days 2',
        '[c] on 2, lane 0, days 1',
        '[milestone] on 3, lane 0, days 1',
        '[d on 4, lane 0, days 3',
      ],
      [1, 'd] on 0, lane 0, days 1'],
    ])
  })
})

describe('new dates', () => {
  const dates = (from: string, to?: string, allDay = true): EventDates => ({
    allDay,
    start: dayjs(`2024-${from}`),
    end: to ? dayjs(`2024-${to}`) : undefined,
  })
  const shown = ({ start, end }: EventDates) =>
    [start, end].map((date) => date?.format('MM-DD HH:mm')).join(' to ')

  it('keep their time of day, also across a change of summer time', () => {
    vi.stubEnv('TZ', 'Europe/London')
    // Calendar days are added: 48 hours would end up at 10:00.
    expect(shown(moveBy(2, dates('03-30 09:00', '03-30 17:30', false)))).toBe('04-01 09:00 to 04-01 17:30')
    expect(shown(moveBy(1, dates('03-30', '04-01')))).toBe('03-31 00:00 to 04-02 00:00')
    expect(shown(moveBy(-1, dates('03-12')))).toBe('03-11 00:00 to ')
    // That hour is missing on the 31st.
    expect(shown(moveBy(1, dates('03-30 01:30', '03-30 02:00', false)))).toBe('03-31 02:30 to 03-31 02:30')
  })

  // The end shifts by whole days and stops at the start: 03-14 09:00 less two days would be 09:00
  // on the 12th, before 15:00.
  it.each([
    ['a single day', dates('03-12'), 14, '03-12 00:00 to 03-15 00:00'],
    ['several days', dates('03-12', '03-16'), 13, '03-12 00:00 to 03-14 00:00'],
    ['several days, before their first', dates('03-12', '03-16'), 2, '03-12 00:00 to 03-13 00:00'],
    ['a moment', dates('03-12 15:00', undefined, false), 13, '03-12 15:00 to 03-13 15:00'],
    ['a time', dates('03-12 15:00', '03-14 09:00', false), 12, '03-12 15:00 to 03-12 15:00'],
  ])('stretch %s to another end', (_what, before, last, expected) => {
    expect(shown(endOn(dayFrom(2024, 2, last), before))).toBe(expected)
  })
})
