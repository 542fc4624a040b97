/*
 * Checks that date fields keep days and moments apart in whatever time zone the browser runs. The
 * first block repeats its tests in four zones under a fixed clock, going through writing, parsing,
 * labels, filters and formulas. The tests after it cover typed intervals and the sorting of
 * relative dates, and run in the zone of the machine.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import dayjs from '@/app/common/dates/dayjs'
import '@/app/common'
import type { Attribute } from '@/services/records'
import { attributeTypeDate as date } from '.'
import { attributeTypeFormula } from '../formula'
import { patternFor, writeInterval } from './interval'

const field = (options?: object) => ({ id: 1, name: 'Due', type: 'date', options }) as Attribute
const timed = field({ time: true })
const entry = (value: unknown) => ({ id: 1, name: 'Due', type: 'date' as const, value })
const show = (value: unknown) => date.getReprWidgets!({}, entry(value), timed)[0]
const zone = process.env.TZ

// West and east of Greenwich, at half an hour, and where the clocks are put forward and back on some of these days.
describe.each(['Pacific/Honolulu', 'Europe/London', 'Asia/Kolkata', 'Pacific/Auckland'])('in %s', (TZ) => {
  beforeEach(() => {
    // The zone has to be set before the clock, since new Date(2024, 2, 31, 12) means noon in the
    // current zone. Only Date is faked, so real timers go on working.
    process.env.TZ = TZ
    vi.useFakeTimers({ now: new Date(2024, 2, 31, 12), toFake: ['Date'] })
  })
  afterEach(() => {
    process.env.TZ = zone
    vi.useRealTimers()
  })

  it.each([undefined, {}, { notimezone: true }, { time: true }, { time: true, notimezone: true }])(
    'a picked day stays that day, with the options %j',
    (options) => {
      // London puts its clocks forward on 2024-03-31, Auckland puts them back on 2024-04-07 and
      // forward on 2024-09-29. Such days have 23 or 25 hours, which arithmetic with 24 hours would
      // get wrong.
      for (const day of ['2024-01-01', '2024-03-31', '2024-04-07', '2024-09-29', '2024-12-31']) {
        const picked = dayjs(`${day}T00:00`)
        const written = date.formatRange(field(options), picked, picked.endOf('day'))
        expect(written).toEqual({ start: day, end: day })
        expect(date.parseDate(field(options), written.end)!.format('YYYY-MM-DD HH:mm')).toBe(`${day} 00:00`)
      }
    },
  )

  it('times mean the same moment everywhere, and are written back as they were', () => {
    const written = { start: '2024-03-30 20:30:00', end: '2024-03-31 04:05:06' }
    const [start, end] = [written.start, written.end].map((text) => date.parseDate(timed, text)!)
    // Stored times are in UTC: 04:05:06 is still the evening of March 30 in Honolulu, yet it must
    // be the same moment there.
    expect(end.toISOString()).toBe('2024-03-31T04:05:06.000Z')
    expect(date.formatRange(timed, start, end)).toEqual(written)
  })

  it('a single date keeps its time where the field has times, and midnight only when told to', () => {
    const midnight = dayjs('2024-03-31T00:00')
    // This is 10:30, 20:30, 02:00 and 09:30 in the four zones, so nowhere the edge of a day, where
    // the time would be dropped.
    const moment = dayjs('2024-03-30T20:30:00Z')
    expect(date.formatOne(timed, moment)).toBe('2024-03-30 20:30:00')
    expect(date.formatOne(timed, midnight)).toBe('2024-03-31')
    // Forced, midnight is written with its time in UTC, in Kolkata as 2024-03-30 18:30:00, and
    // must be read back as the same moment.
    expect(date.parseDate(timed, date.formatOne(timed, midnight, true))!.isSame(midnight)).toBe(true)
    expect(date.getFormat(timed, midnight, true)).toBe('YYYY-MM-DD HH:mm:ss')
    expect(date.formatOne(field(), midnight, true)).toBe('2024-03-31')
    expect(date.formatOne(timed, null)).toBeNull()
  })

  it('days are shown, filtered and computed as themselves', () => {
    // The clock stands at March 31, 2024, so the range ends today and its labels go without the
    // year, unlike the day in 2023. A relative date gives no widget.
    expect(show({ start: '2024-03-30', end: '2024-03-31' })).toMatchObject({
      value: 'Mar 30 - Mar 31',
      cssclass: 'due-date today',
    })
    expect(show('2023-12-31').value).toBe('Dec 31, 2023')
    expect(show('+3d')).toBeUndefined()

    const append = vi.fn()
    const before = date.getFilters!(null, field(), append).find(({ label }) => label === 'Before...')!
    const [picker] = before.submenu as unknown as [{ select: (date: Date) => void }]
    // The picker hands over local midnight. In Kolkata and Auckland that is still March 6 in UTC,
    // so the filter has to take the local day.
    picker.select(new Date(2024, 2, 7))
    expect(append).toHaveBeenCalledWith('{Due}<"2024-03-07"')

    const { formatValue } = attributeTypeFormula.widgetOptions!
    expect(formatValue!('2024-05-02', field({ type_hint: 'date' })).label).toBe('May 2, 2024')
  })
})

it.each([
  ['3', '+3w'],
  [' -2d ', '-2d'],
  ['5m->+1y', '+5m -> +1y'],
  ['+5d -> +1d', null],
  ['+2w -> +8d', null],
  ['1 day', null],
  ['abc', null],
  ['+1 -> +5', null],
])('reads the interval "%s" as %s', (amount, written) => {
  // Anchored and with the v flag, as browsers compile the pattern of an input. For '+2w -> +8d'
  // patternFor compares 14 with 8 days and gives a pattern that matches nothing.
  const isRead = new RegExp(`^(?:${patternFor(amount)})$`, 'v').test(amount)
  expect(isRead ? writeInterval({ amount, unit: 'w' }) : null).toBe(written)
})

it('puts relative dates where cards without one are', () => {
  // The range without a start counts by its end, and '+3d' counts as Infinity, so it goes last.
  const order = ['+3d', '2024-03-08', { start: null, end: '2024-03-07 10:00:00' }].map(entry)
  order.sort((a, b) => date.compare!({}, a, {}, b, timed))
  expect(order.map(({ value }) => value)).toEqual([
    { start: null, end: '2024-03-07 10:00:00' },
    '2024-03-08',
    '+3d',
  ])
})
