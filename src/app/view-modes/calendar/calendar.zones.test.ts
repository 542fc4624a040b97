/*
 * Tests how dates of cards and groups become calendar events, how cards are placed in a period,
 * and how crowded days are thinned out. The stores are filled and two services replaced once,
 * before `calendarWidget` is taken from the services. Time zones and the clock are changed per
 * test and restored after each.
 */
import { afterEach, describe, expect, it, vi } from 'vitest'
import '@/app/cardModules'
import { makeCard, makeGroup } from '@/app/card/store/fixtures'
import type { DateValue } from '@/app/common/dates/dateValue'
import dayjs from '@/app/common/dates/dayjs'
import { replaceService, services } from '@/app/registry'
import { fillStores } from '@/gallery/examples/cards'
import type { Card, CardGroup } from '@/services/records'
import { writeCardDates } from '../dates/cardDates'
import { dateOf, dayFrom } from '../dates/days'
import type { CalendarEvent } from './calendarEvent'
import { thinOut } from './crowding'
import { placeCards } from './placeCards'
import { daysOf } from './weeks'

const [DUE, LOCKED] = [901, 902]
// The fourth argument is the id of the field, so dates in any field but `LOCKED` may be edited.
replaceService('rolePermissions', { isAllowedInProject: (...asked: unknown[]) => asked[3] !== LOCKED })
replaceService('stylesheetService', { createTheme: (name: string) => name })
fillStores()
const { calendarWidget } = services

afterEach(() => {
  vi.unstubAllEnvs()
  vi.useRealTimers()
})

/**
 * Keys become attribute ids. Number-like keys are listed in ascending order, so `DUE` comes before
 * `LOCKED` however they are written.
 */
const dated = (id: number, values: Record<number, DateValue | null>, more?: Partial<Card>) =>
  makeCard(id, {
    attributes: Object.entries(values).map(([key, value]) => ({ id: +key, name: key, type: 'date', value })),
    ...more,
  })
/**
 * The stop is the first moment after the month, so 1 April is outside.
 */
const march = () => ({ start: dayjs('2024-03-01'), stop: dayjs('2024-04-01') })

/** The days that it covers. */
function drawn(event: CalendarEvent): string {
  const { first, last } = daysOf(event)
  // The set folds an event of one day into a single date, such as `03-12` and not `03-12 to
  // 03-12`.
  return `${[...new Set([first, last])].map((day) => dateOf(day).format('MM-DD')).join(' to ')}${event.allDay ? '' : ' timed'}`
}

describe.each(['Pacific/Honolulu', 'Europe/London', 'Asia/Kolkata', 'Pacific/Auckland'])('in %s', (zone) => {
  // Turns a local time into UTC text: 23:30 on 12 March in Kolkata becomes 18:00 that day, and in
  // Honolulu 09:30 on the 13th.
  const at = (local: string) => dayjs(`2024-${local}`).utc().format('YYYY-MM-DD HH:mm:ss')

  it('shows dates on the days that they name, also across a change of summer time', () => {
    // The zone must be set before the cases are built, because `at` reads it.
    vi.stubEnv('TZ', zone)
    const cases: [DateValue, string][] = [
      [{ start: '2024-03-30', end: '2024-03-31' }, '03-30 to 03-31'],
      [{ start: '2024-04-06', end: '2024-04-07' }, '04-06 to 04-07'],
      ['2024-03-12', '03-12'],
      [{ end: at('03-12 23:30') }, '03-12 timed'],
      [{ start: at('03-04 09:00'), end: at('03-06 01:00') }, '03-04 to 03-06 timed'],
      [{ start: '2024-03-04', end: at('03-06 15:00') }, '03-04 to 03-06'],
    ]
    for (const [value, expected] of cases) {
      expect(calendarWidget.cardToEvents(dated(1, { [DUE]: value })).map(drawn)).toEqual([expected])
    }
  })
})

it.each<[Partial<CardGroup>, string]>([
  [{ start_date: '2024-03-01', end_date: '2024-03-05' }, '03-01 to 03-05'],
  [{ start_date: null, end_date: '2024-03-13' }, '03-13'],
  [{ start_date: null, end_date: '2024-03-12' }, '03-12'],
])('shows the group %j', (dates, expected) => {
  // At 10:00 on the 13th, a group that ends that day still runs, while one that ended on the 12th
  // is over and falls on its last day.
  vi.setSystemTime(new Date(2024, 2, 13, 10))
  expect(drawn(calendarWidget.groupToEvent({ ...makeGroup(1), ...dates }))).toBe(expected)
})

it('names a card with the boards above it, and marks it as its state and type say', () => {
  const path = ['Workspace', 'Sprint 3'].map((title, ref) => ({ id: String(ref), ref, title }))
  // Any model with a style class will do, as the expected class is read from it.
  const model = services.cardModelStore.query((one) => !!one.style_class_name).first()!
  const card = makeCard(42, {
    title: 'Fix login',
    path,
    finished: true,
    state: 'completed',
    model_id: +model.id,
  })
  // The first parent, the workspace, is left out of the title.
  expect(calendarWidget.cardToEvent(card, { id: DUE })).toMatchObject({
    title: '#42 Sprint 3 / Fix login',
    classNames: ['card-event', 'finished', 'completed', model.style_class_name],
  })
})

describe('placing cards', () => {
  // The first two cards test the edges: 1 March and 31 March are in the period, 29 February and 1
  // April are not. The others have a date that is not fixed, an archived card, no date field, and
  // an empty date.
  const cards = [
    dated(1, { [DUE]: { start: '2024-02-20', end: '2024-03-01' }, [LOCKED]: '2024-03-31' }),
    dated(2, { [DUE]: '2024-02-29', [LOCKED]: '2024-04-01' }),
    dated(3, { [DUE]: '+3d' }),
    dated(4, { [DUE]: '2024-03-10' }, { is_archived: true }),
    dated(5, {}),
    dated(6, { [DUE]: null, [LOCKED]: '2024-03-02' }),
  ]
  const place = (fieldIds?: number[], editable = true) =>
    placeCards(cards, { period: march(), fieldIds, editable })

  // Without a choice of fields, card 5 has no date field to be set aside for, and card 6 is placed
  // by its other date. Card 2 is in neither list, as its dates lie outside the period. An empty
  // choice places nothing and sets nothing aside.
  it.each([
    { fields: [DUE], shown: ['1-901', '4-901'], aside: [3, 5, 6] },
    { fields: undefined, shown: ['1-901', '1-902', '4-901', '6-902'], aside: [3] },
    { fields: [], shown: [], aside: [] },
  ])('by the fields $fields', ({ fields, shown, aside }) => {
    const { scheduled, unscheduled } = place(fields)
    expect(scheduled.map(({ event }) => event.id)).toEqual(shown)
    expect(unscheduled.map(({ card }) => card.id)).toEqual(aside)
  })

  it('lets only those dates move that the user may change', () => {
    // Of the four events shown, two are in the `LOCKED` field and one belongs to an archived card,
    // which leaves `1-901`.
    const movable = (editable: boolean) =>
      place(undefined, editable).scheduled.flatMap(({ event }) => (event.editable ? event.id : []))
    expect(movable(true)).toEqual(['1-901'])
    expect(movable(false)).toEqual([])
  })
})

it('leaves it to the server to date a mirror whose card is not here', async () => {
  // Calls `done` at once, since the awaited write would otherwise have nothing to settle it.
  const setAttribute = vi.fn((_card, _field, _value, done: () => void) => done())
  replaceService('cardActions', { setAttribute })
  const mirror = dated(1, {}, { is_link: true, link_id: 9999 })
  const field = { id: DUE, name: 'Due', type: 'date' } as const
  expect(await writeCardDates(mirror, field, { end: dayjs('2024-03-12') })).toBe(true)
  expect(setAttribute.mock.calls[0].slice(0, 3)).toEqual([mirror, DUE, { start: null, end: '2024-03-12' }])
})

it('counts what a crowded day leaves out, and shows it when asked', () => {
  // With the two cards added below there are 202, above the 150 up to which a period shows them
  // all.
  const cards = Array.from({ length: 200 }, (_, id) => dated(id, { [DUE]: '2024-03-05' }))
  cards.push(
    dated(200, { [DUE]: { start: '2024-03-04', end: '2024-03-06' } }),
    dated(201, { [DUE]: '2024-03-07' }),
  )
  const { scheduled } = placeCards(cards, { period: march(), editable: true })
  const day = (date: number) => dayFrom(2024, 2, date)
  const thin = (...unfolded: number[]) =>
    thinOut(scheduled, {
      period: march(),
      perDay: 2,
      unfolded: new Set(unfolded.map(day)),
      isKept: ({ card }) => card.id === 99,
    })

  // Card 200 is the longest and goes first, and card 0 takes the second place on 5 March. Card 99
  // is kept although the day is full, and card 201 has its day to itself.
  expect(thin().shown.map(({ card }) => card.id)).toEqual([200, 0, 99, 201])
  // Of the 200 cards on this day alone, 0 and 99 show, which leaves 198.
  expect(thin().crowded).toMatchObject([{ day: day(5), hidden: 198 }])
  expect(thin(5).shown).toHaveLength(202)
  expect(thin(5).crowded).toMatchObject([{ day: day(5), hidden: 0 }])
})
