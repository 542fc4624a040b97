/*
 * Runs `reshape` in several time zones, since adding days across a clock change can slip by an
 * hour and so into another day. Each case goes from day texts to a stroke in cells, through
 * `reshape`, and on to the saved form, which is read back and compared by day.
 */
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { formatDateRange, parseDateRange } from '@/app/common/dates/dateValue'
import dayjs from '@/app/common/dates/dayjs'
import { dayFrom, spanOf } from '../../dates/days'
import { cellOf, type Unit } from '../scale/scale'
import { reshape, type Gesture } from './reshape'

/**
 * "03-31" becomes month index 2 and day 31, as months count from 0 here.
 */
const dayOf = (text: string) => dayFrom(2024, Number(text.slice(0, 2)) - 1, Number(text.slice(3)))

afterAll(() => vi.unstubAllEnvs())

// London puts its clocks forward on 31 March 2024, Auckland puts them back on 7 April.
describe.each(['Pacific/Honolulu', 'Europe/London', 'Asia/Kolkata', 'Pacific/Auckland'])('in %s', (zone) => {
  // The zone is set only when the tests run, after the table below has been built. That is why the
  // table holds texts and no dates.
  beforeAll(() => void vi.stubEnv('TZ', zone))

  // The gesture, the days before it, the day pressed, the cells travelled, and the days that are saved and shown.
  test.each<[Gesture, Unit, string, string, number, string]>([
    ['create', 'day', '', '03-31', 0.9, '03-31 03-31'],
    ['create', 'day', '', '03-30', 8, '03-30 04-07'],
    ['create', 'day', '', '04-08', -2, '04-06 04-07'],
    ['create', 'week', '', '03-27', 1, '03-25 04-07'],
    ['create', 'month', '', '02-10', 0, '02-01 02-29'],
    ['place', 'day', '', '03-01', 37, '04-07 04-07'],
    ['move', 'day', '03-28 03-30', '03-29', 9.5, '04-07 04-09'],
    ['move', 'day', '04-07 04-08', '04-07', -8.5, '03-30 03-31'],
    ['move', 'week', '03-28 03-30', '03-29', 2, '04-11 04-13'],
    ['move', 'month', '01-31 03-02', '02-01', 1, '02-29 04-02'],
    ['start', 'day', '04-08 04-09', '04-08', -9, '03-30 04-09'],
    ['end', 'day', '03-28 03-30', '03-31', 8, '03-28 04-07'],
    ['start', 'day', '03-28 03-30', '03-28', 3, '03-30 03-30'],
    ['end', 'week', '03-28 03-30', '03-31', -2, '03-28 03-28'],
  ])('%s by %s: "%s" from %s over %d', (gesture, unit, before, pressed, cells, after) => {
    const valueOf = (days: string) => ({ start: `2024-${days.slice(0, 5)}`, end: `2024-${days.slice(6)}` })
    const from = cellOf(unit, dayOf(pressed))
    // An empty text means a card without dates. Otherwise travel is rounded to whole cells, halves
    // upwards: 9.5 moves 03-28 by 10 days to 04-07, and -8.5 moves 04-07 by 8 days back to 03-30.
    const range = reshape(gesture, before ? parseDateRange(valueOf(before)) : undefined, {
      unit,
      from,
      to: from + cells,
    })
    const saved = formatDateRange(range.start, range.end, true)
    expect(saved).toEqual(valueOf(after))
    expect(spanOf(parseDateRange(saved)!)).toEqual({
      first: dayOf(after.slice(0, 5)),
      last: dayOf(after.slice(6)),
    })
  })

  test('times of day stay as the clock shows them, and never cross', () => {
    const night = { start: dayjs('2024-03-29 15:00'), end: dayjs('2024-03-30 09:00') }
    function shown(gesture: Gesture, to: number) {
      const { start, end } = reshape(gesture, night, { unit: 'day', from: 0, to })
      // Through the saved form and back, to see the times that would be stored.
      const stored = parseDateRange(formatDateRange(start, end, true))!
      return [stored.start, stored.end].map((date) => date.format('MM-DD HH:mm'))
    }
    expect(shown('move', 10)).toEqual(['04-08 15:00', '04-09 09:00'])
    // A day later the start would be 03-30 15:00, past the end at 09:00, so it stops at the end.
    expect(shown('start', 1)).toEqual(['03-30 09:00', '03-30 09:00'])
    // `toBe`, because the gestures compare ranges by identity to tell that there is nothing to
    // write.
    expect(reshape('move', night, { unit: 'day', from: 0, to: 0.4 })).toBe(night)
  })
})
