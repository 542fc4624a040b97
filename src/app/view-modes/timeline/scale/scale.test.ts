/*
 * Checks the arithmetic of scales, cells and centring with fixed dates. Expected values are traced
 * by hand from days, so a change of a threshold or of rounding shows up here.
 */
import { expect, test } from 'vitest'
import '@/app/common'
import dayjs from '@/app/common/dates/dayjs'
import { cellsIn } from './cells'
import { dateOf, dayOf } from '../../dates/days'
import { getDateRangePosition, centredOn, firstDayOf, scaleFor, xOf } from './scale'

const day = (text: string) => dayOf(dayjs(text))
const span = (first: string, last: string) => ({ first: day(first), last: day(last) })
const march = span('2024-03-10', '2024-04-04')

// The columns are period, room, unit, cell width, the first day of the scale and a day that its
// end must reach. March spans 25 days, so 1000 / 26 gives days of 38, and 234 / 26 is exactly the
// 9 from which days are used. At 156 / 26 = 6 weeks still apply.
test.each([
  [march, 1000, 'day', 38, '2024-02-01', '2024-04-29'],
  [march, 234, 'day', 9, '2024-02-01', '2024-04-29'],
  [march, 200, 'week', 56, '2024-01-29', '2024-04-22'],
  [march, 156, 'week', 43, '2024-01-29', '2024-04-22'],
  [span('2023-01-01', '2023-12-31'), 1000, 'month', 83, '2022-01-01', '2024-12-01'],
  [span('2024-03-10', '2024-03-10'), 1000, 'day', 500, '2024-03-01', '2024-03-14'],
])('%j in %i pixels has cells of a %s', (period, room, unit, width, from, to) => {
  const scale = scaleFor(period, room)
  const [first, end] = [scale.from, scale.to].map((cell) => dateOf(firstDayOf(scale.unit, cell)))
  expect([scale.unit, scale.width, first.format('YYYY-MM-DD')]).toEqual([unit, width, from])
  expect(end.isBefore(to)).toBe(false)
  // The period can be scrolled to the left edge.
  expect(xOf(scale, dayOf(end)) - xOf(scale, period.first)).toBeGreaterThan(room)
})

test('a bar covers its share of a month', () => {
  // 16 April lies at 3 + 15 / 30 = 3.5 cells, so at 210. The end of May is cell 5, at 300.
  const scale = { unit: 'month', width: 60, from: 2024 * 12, to: 2025 * 12 } as const
  expect(getDateRangePosition(scale, span('2024-04-16', '2024-05-31'))).toEqual({ left: 210, width: 90 })
})

test('weeks begin on Monday and belong to the year of their Thursday', () => {
  const scale = scaleFor(span('2020-12-28', '2021-01-22'), 200)
  const left = xOf(scale, day('2020-12-28'))
  expect(cellsIn(scale, [left, left + 100], day('2021-01-03'))).toMatchObject([
    { label: 'Dec 28', heading: '53', isCurrent: true },
    { label: 'Jan 4', heading: '1', isCurrent: false },
  ])
})

// Three days have a length of 2. A period of 25 is kept and starts at 100 + 1 - 12 = 89; 10 is
// less than five days on each side need.
test.each([
  [25, { first: 89, last: 114 }],
  [10, { first: 95, last: 107 }],
])('centring on three days while %i show', (days, period) => {
  expect(centredOn({ first: 100, last: 102 }, { first: 0, last: days })).toEqual(period)
})
