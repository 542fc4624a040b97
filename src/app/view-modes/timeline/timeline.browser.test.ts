/*
 * Mounts the timeline in a real browser over a test card source and judges it by what the page
 * shows: positions of bars and tiles, pixels of the saved picture, options written back to the
 * source. The tests share one card store and the `app` variable, which the hooks clear and unmount
 * around each test. Cards have to be in the store before `mount` is called, because it waits for a
 * first bar. From there a test acts through options, scrolling, clicks or broadcasts, and polls
 * until the layout has followed.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { createApp, h, type App } from 'vue'
import '@/styles/tokens.css'
import '@/styles/base.css'
import { makeCard } from '@/app/card/store/fixtures'
import { domToCanvas } from '@/app/common/browser/domToCanvas'
import { makeSpecialDateRanges, type DateRange } from '@/app/common/dates/specialDateRanges'
import { services } from '@/app/registry'
import { rootScreen } from '@/app/screen'
import { fillStores, standInForBoard } from '@/gallery/examples/cards'
import type { Attribute, Card } from '@/services/records'
import '@/app/card-groups/withCards'
import '@/app/card/withCards'
import { provideCardSource } from '../cardSource'
import { levelOfType, testSource } from '../testSource'
import GoToPeriod from './GoToPeriod.vue'
import TimelineView from './TimelineView.vue'

standInForBoard(() => {})
fillStores()
const { cardStore } = services
/**
 * The one date field the mounted view is given, so a card's bar comes from its value for this
 * attribute.
 */
const due: Attribute = { id: 2, type: 'date', name: 'Due date' }
/**
 * Nineteen days. The first test counts on that length when it compares the period stored after a
 * scroll.
 */
const dateRange = { start: '2024-03-06T12:00:00', end: '2024-03-25T12:00:00' }

/**
 * By default the bar runs from 10 to 19 March 2024, inside `dateRange`. `more` is spread last, so
 * a test can replace the title or the dates as a whole.
 */
const dated = (id: number, more: Partial<Card> = {}) =>
  makeCard(id, {
    title: `Card ${id}`,
    attributes: [{ ...due, value: { start: '2024-03-10', end: '2024-03-19' } }],
    ...more,
  })

let app: App
beforeEach(async () => {
  await page.viewport(1100, 700)
  localStorage.clear()
  cardStore.clear()
})
afterEach(() => {
  app.unmount()
  document.body.replaceChildren()
  vi.restoreAllMocks()
})

/**
 * Options are set before the app exists, so the first drawing already uses them. It resolves once
 * a bar is in the page; a test without a dated card in sight would time out here.
 */
async function mount(options: Record<string, unknown>) {
  // Cards with ids from 10,000 are in the store but not in the source, so a timeline can reach
  // them only as sub-cards of others.
  const source = testSource([levelOfType(7, 'Stage')], {
    cards: cardStore.scoped((card) => Number(card.id) < 10_000),
  })
  for (const [name, value] of Object.entries(options)) source.setOption(name, value)
  app = createApp({
    setup() {
      provideCardSource(source)
      return () => h(TimelineView, { fields: [due], editable: true, style: 'width: 1000px; height: 500px' })
    },
  })
  app.mount(document.body.appendChild(document.createElement('main')))
  await expect.poll(() => document.querySelector('.timeline-bar')).not.toBeNull()
  return { source, scroller: document.querySelector<HTMLElement>('.timeline-scroller')! }
}

/**
 * Undefined when nothing matches, which lets a poll wait for an element to vanish as well as to
 * appear.
 */
const boxOf = (selector: string) => document.querySelector(selector)?.getBoundingClientRect()
/**
 * The title has to match in full: `Card 1` does not find card 10, and a card given another title
 * is not found at all.
 */
const barOf = (id: number) => boxOf(`.timeline-bar-body[title="Card ${id}"]`)
/**
 * The first month label that still reaches beyond 100 pixels from the left edge of the window;
 * labels scrolled further out are passed over.
 */
const monthInView = () =>
  [...document.querySelectorAll('.timeline-month')].find((month) => month.getBoundingClientRect().right > 100)
    ?.textContent

test('only the user stores a period, and the scale grows without moving the days', async () => {
  cardStore.upsert(dated(1))
  const { source, scroller } = await mount({ dateRange: { ...dateRange, end: '2024-07-10T12:00:00' } })
  // Spied on after mounting, so the options `mount` sets itself do not count as writes of the
  // view.
  const setOption = vi.spyOn(source, 'setOption')
  // What must not happen has no sign to wait for.
  await new Promise((done) => setTimeout(done, 400))
  expect(setOption).not.toHaveBeenCalled()

  source.setOption('dateRange', dateRange)
  await expect.poll(monthInView).toBe('March 2024')
  // Stands for the user's scrolling. The stored period keeps its length: 6 to 25 March becomes 1
  // to 20 February, nineteen days both times.
  scroller.scrollLeft = 0
  await expect
    .poll(() => source.option('dateRange'))
    .toEqual({
      start: expect.stringMatching(/^2024-02-01T/) as string,
      end: expect.stringMatching(/^2024-02-20T/) as string,
    })
  // The scale has grown to the left, so what was at 0 now lies further right. The scroll position
  // moved along, and February is still in view.
  expect(scroller.scrollLeft).toBeGreaterThan(0)
  expect(monthInView()).toBe('February 2024')

  await page.getByRole('button', { name: 'Today' }).click()
  await expect.element(page.getByRole('button', { name: 'Today' })).not.toBeInTheDocument()
  // A precision of -2 allows a difference of just under 50 pixels.
  expect(boxOf('.timeline-date.current')!.left).toBeCloseTo(525, -2)
})

test('a timeline that gets back the room of a docked card stays where it was', async () => {
  cardStore.upsert(dated(1))
  const { source } = await mount({ dateRange })
  const { style } = document.querySelector<HTMLElement>('.timeline')!
  // Measured from the scroller's edge and rounded, so fractions of a pixel do not fail the exact
  // comparison further down.
  const first = () => Math.round(barOf(1)!.left - boxOf('.timeline-scroller')!.left)
  const before = first()
  style.maxWidth = '300px'
  await expect.poll(first).toBeLessThan(before)
  style.maxWidth = ''
  await expect.poll(first).toBe(before)
  await new Promise((done) => setTimeout(done, 400))
  // `toBe` compares identity: even an equal copy written back by the view would fail.
  expect(source.option('dateRange')).toBe(dateRange)
})

test.each([
  { unit: 'weeks', end: '2024-06-30' },
  { unit: 'months', end: '2025-02-28' },
])('in a scale of $unit, a bar of one day is there to be moved by', async ({ end }) => {
  // Without a start, the end alone dates the card, which gives a bar of one day.
  const onDay = (day: string) => ({ attributes: [{ ...due, value: { start: null, end: day } }] })
  const title = 'A title that is cut off where the next bar of its row begins'
  cardStore.upsertMany([dated(1, { ...onDay('2024-04-04'), title }), dated(2, onDay('2024-05-20'))])
  await mount({ dateRange: { start: '2024-03-01', end } })
  const bar = page.getByTitle('Card 2')
  // The long title of card 1 has to end before the bar of card 2 begins.
  expect(boxOf('.mod-behind')!.right).toBeLessThanOrEqual(barOf(2)!.left)
  await bar.hover()
  await expect.poll(() => document.querySelectorAll('.timeline-handle').length).toBe(2)
  const { left, width, top } = barOf(2)!
  // Asks which element lies on top at a quarter, half and three quarters of the bar, 9 pixels
  // below its upper edge. With both handles showing, the answer must be the bar itself at all
  // three points, or a press there would stretch it instead of moving it.
  const pressed = [0.25, 0.5, 0.75].map((part) => document.elementFromPoint(left + part * width, top + 9))
  expect(pressed).toEqual(Array(3).fill(bar.element()))
})

test('"Go to period" counts from today, also in a tab that was opened yesterday', async () => {
  // Month 11 is December, so the clock stands one minute before 2027. `setTimeout` stays real,
  // because polling and clicks depend on it.
  vi.useFakeTimers({ now: new Date(2026, 11, 31, 23, 59), toFake: ['Date', 'setInterval'] })
  // Restoring mocks does not bring back the real clock, so this test does it itself.
  onTestFinished(() => void vi.useRealTimers())
  // Made after the clock is faked, so that it starts out on the last day of 2026.
  const ranges = makeSpecialDateRanges()
  vi.spyOn(services.specialDateRanges, 'get').mockImplementation(() => ranges.get())
  const told = vi.spyOn(rootScreen, 'broadcast')
  app = createApp(GoToPeriod)
  app.mount(document.body.appendChild(document.createElement('main')))
  // Two minutes on, it is 00:01 on 1 January 2027, while the component was mounted the year
  // before.
  vi.advanceTimersByTime(120_000)
  await page.getByRole('button', { name: 'Go to period' }).click()
  vi.advanceTimersByTime(1000)
  await page.getByRole('button', { name: 'This year' }).click()
  const [, { start }] = told.mock.lastCall as unknown as [string, DateRange]
  expect(start.year()).toBe(2027)
})

test('tiles face their bars, also behind open sub-cards that were never drawn', async () => {
  // Card 151 has sub-card 10,001, which has sub-card 10,002. Neither of the two is in the source,
  // so they show only when their parents are open.
  cardStore.upsertMany([
    ...Array.from({ length: 300 }, (_, at) => dated(at + 1, { nb_children: at === 150 ? 1 : 0 })),
    dated(10_001, { parent_id: 151, nb_children: 1 }),
    dated(10_002, { parent_id: 10_001 }),
  ])
  const { scroller } = await mount({ dateRange, compactMode: false })
  // Returns a function for `expect.poll`. It holds when the bar lies between the top and bottom of
  // its tile, and is false while either has no element.
  const faces = (id: number) => () => {
    const [tile, bar] = [boxOf(`[aria-label="Card ${id}"] > .card-tile-inner`), barOf(id)]
    return !!tile && !!bar && bar.top > tile.top && bar.bottom < tile.bottom
  }
  rootScreen.broadcast('maximizeAllCards')
  scroller.scrollTop = 290 * 39
  await expect.poll(faces(295)).toBe(true)
  // Of more than 300 rows, fewer than 50 have a bar in the page.
  expect(document.querySelectorAll('.timeline-bar').length).toBeLessThan(50)

  scroller.scrollTop = 148 * 39
  // 10,002 proves that both levels opened though they were out of sight; 152, the next card below
  // them, proves that tiles and bars allow the same room for them.
  for (const id of [10_002, 152]) await expect.poll(faces(id)).toBe(true)
  document.querySelector<HTMLElement>('[title="Card 151"] .timeline-bar-counter')!.click()
  await expect.poll(() => boxOf('.card-tile[aria-label="Card 10001"]')).toBeUndefined()
  await expect.poll(faces(152)).toBe(true)
})

test('the picture holds bars that have no element, in the colour of their type', async () => {
  // Card 1 and the last card, 101, have type 3; those between have none.
  cardStore.upsertMany(Array.from({ length: 100 }, (_, at) => dated(at + 1, { model_id: at ? null : 3 })))
  cardStore.upsert(dated(101, { model_id: 3 }))
  const { scroller } = await mount({ dateRange })
  const download = vi.spyOn(domToCanvas, 'downloadAsImage').mockImplementation(() => {})
  rootScreen.broadcast('timelineDownloadImage', 'Plan')
  // Read right after the broadcast, so the picture has to be drawn before `broadcast` returns.
  const [canvas] = download.mock.lastCall!

  expect(barOf(101)).toBeUndefined()
  // All cards have the same dates, so the right edge of bar 1 is also that of bar 101, which has
  // no element to measure.
  const x = barOf(1)!.right - scroller.getBoundingClientRect().left
  // A row of pixels 30 above the lower edge runs through the last bar. Four pixels left of the
  // edge is inside it, six to the right outside.
  const colorAt = (x: number) => [...canvas.getContext('2d')!.getImageData(x, canvas.height - 30, 1, 1).data]
  expect(colorAt(x - 4)).toEqual([0x24, 0x50, 0x6b, 255])
  expect(colorAt(x + 6)).not.toEqual(colorAt(x - 4))

  const dialog = domToCanvas.openAsModal(canvas, 'Plan')
  onTestFinished(() => dialog.close(undefined))
  // The image shown is as high as the canvas, so nothing was cut off on the way into the dialog.
  await expect.element(page.getByRole('img', { name: 'Plan' })).toHaveProperty('naturalHeight', canvas.height)
})

test('a picture that no canvas holds is refused aloud', async () => {
  // One row for each of 1800 cards makes the picture too high; the refusal must reach the user as
  // an error message.
  cardStore.upsertMany(Array.from({ length: 1800 }, (_, at) => dated(at + 1)))
  await mount({ dateRange })
  const error = vi.spyOn(services.swalService, 'error').mockResolvedValue(undefined as never)
  rootScreen.broadcast('timelineDownloadImage', 'Plan')
  await expect.poll(() => error.mock.lastCall).toEqual(['This picture is too large to be saved.'])
})
