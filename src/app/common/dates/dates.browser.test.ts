/*
 * Mounts the date navigator, the small calendar and the date picker in a real browser, and checks
 * what they show and report. Every test starts on the same faked day. Those that need events to
 * pass as newer than Vue's listeners go back to the real clock before they mount, and then choose
 * days by number, whatever the month. The mounted app is shared through `app`, so a test can show
 * only one at a time.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h, nextTick, ref, type App, type Component } from 'vue'
import '..'
import '@/styles/tokens.css'
import type { Card } from '@/services/records'
import { DateNavigator, TinyCalendar } from '.'
import DatePicker from './DatePicker.vue'
import dayjs from './dayjs'

let app: App
/**
 * The component is rendered by a function, so one that reads a ref, as in the test of the picked
 * day, is drawn anew when the ref changes.
 */
function show(component: Component, props: object): void {
  app = createApp(() => h(component, props))
  app.mount(document.body.appendChild(document.createElement('div')))
}

beforeEach(() => {
  // A Wednesday afternoon in March, as months count from 0. Only `Date` is faked: timers go on,
  // and waiting for elements depends on them.
  vi.useFakeTimers({ now: new Date(2026, 2, 18, 15), toFake: ['Date'] })
})
afterEach(() => {
  app.unmount()
  vi.useRealTimers()
})

const previous = () => page.getByRole('button', { name: 'Previous period' })
const next = () => page.getByRole('button', { name: 'Next period' })
const days = ({ start, end }: { start: dayjs.Dayjs; end: dayjs.Dayjs }) =>
  `${start.format('MM-DD')} to ${end.format('MM-DD')}`

// The range has seven days, so each step moves it by seven: March 2 to 8 becomes March 9 to 15.
// That is last week as seen from March 18, so its name is reported instead of its dates.
test('a navigator moves its range by the days that it has, and names the special ones', async () => {
  const onChange = vi.fn<(range: unknown, dates: Parameters<typeof days>[0]) => void>()
  const range = { start: '2026-03-02', end: '2026-03-08' }
  show(DateNavigator, { range, onChange })
  const steps = [
    { button: next(), name: 'last_week', dates: '03-09 to 03-15' },
    { button: next(), name: 'this_week', dates: '03-16 to 03-22' },
    { button: previous(), name: 'last_week', dates: '03-09 to 03-15' },
    { button: previous(), name: range, dates: '03-02 to 03-08' },
  ]
  // Mounting alone reports nothing.
  expect(onChange).not.toHaveBeenCalled()
  for (const { button, name, dates } of steps) {
    await button.click()
    const [range, moved] = onChange.mock.lastCall!
    expect([range, days(moved)]).toEqual([name, dates])
  }
  await expect.element(page.getByText('March 2, 2026 - March 8, 2026')).toBeVisible()
})

// Yesterday is March 17. One step forward reaches today, the end although no latest day is given;
// two steps back reach March 16, the earliest day allowed.
test('a navigator stays between its limits', async () => {
  const onChange = vi.fn<(range: unknown, dates: Parameters<typeof days>[0]) => void>()
  show(DateNavigator, { range: 'yesterday', minDate: dayjs('2026-03-16'), onChange })
  await next().click()
  await expect.element(next()).toBeDisabled()
  await previous().click()
  await previous().click()
  await expect.element(previous()).toBeDisabled()

  await page.getByRole('button', { name: 'March 16' }).click()
  const day = (name: string) => page.getByRole('gridcell', { name, exact: true }).first()
  // The days just outside both limits.
  for (const refused of ['Sunday, March 15, 2026', 'Thursday, March 19, 2026']) {
    await expect.element(day(refused)).toHaveAttribute('aria-disabled', 'true')
  }
  await day('Tuesday, March 17, 2026').click()
  // Vue passes over listeners that are no older than the event, and the clock stands still here.
  vi.setSystemTime(Date.now() + 1)
  // By keyboard, which must not open the picker again.
  ;(day('Tuesday, March 17, 2026').element() as HTMLElement).focus()
  // The 17th is already picked as the start, so Enter on the 18th completes the range and closes
  // the dialog.
  await userEvent.keyboard('{ArrowRight}{Enter}')
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  expect(days(onChange.mock.lastCall![1])).toBe('03-17 to 03-18')
})

const dated = (...dates: string[]) =>
  ({ attributes: dates.map((end) => ({ type: 'date', value: { start: null, end } })) }) as unknown as Card

test('a calendar shows whole weeks from Sunday, and a dot for every card of a day up to five', async () => {
  // Answers are held back here, so that the test can give them in the wrong order.
  const answers: ((cards: Card[]) => void)[] = []
  const onMonthChanged = vi.fn((_start: string, _end: string, callback: (cards: Card[]) => void) => {
    answers.push(callback)
  })
  show(TinyCalendar, { onMonthChanged })
  const dots = (name: string) => page.getByRole('button', { name }).element().querySelectorAll('i').length
  await page.getByRole('button', { name: 'Previous month' }).click()
  // February 1 to 28 is on show, and the host is asked for one day more on either side.
  expect(onMonthChanged.mock.lastCall!.slice(0, 2)).toEqual(['2026-01-31', '2026-03-01'])
  // February 2026 fills four weeks exactly.
  expect(page.getByRole('row').elements()).toHaveLength(1 + 4)

  const six = Array.from({ length: 6 }, () => dated('2026-02-20'))
  // February 20 gets one card here and six from `six`, seven in all, but shows five dots. The
  // relative date "+3d" falls on no day and must do no harm.
  answers[1]([dated('2026-02-03', '2026-02-20'), dated('2026-03-03'), dated('+3d'), ...six])
  // The answer for March comes after the one for February, which is on show by now. It must be
  // ignored, so February 5 stays without a dot.
  answers[0]([dated('2026-02-05')])
  await vi.waitFor(() => expect(dots('February 3,')).toBe(1))
  expect([dots('February 20'), dots('February 5')]).toEqual([5, 0])
})

// `singleDatePicker` wins over `range`: one click reports at once, without Apply, and both ends
// are the midnight that begins the day. `firstDay: 0` starts weeks on Sunday, so March 1 is the
// first cell; from Monday it would be February 23.
test("a picker follows its host's options over its own settings", async () => {
  const onChange = vi.fn()
  show(DatePicker, { range: true, options: { singleDatePicker: true, firstDay: 0 }, onChange })
  await expect
    .element(page.getByRole('gridcell', { name: '2026' }).first())
    .toHaveAccessibleName('Sunday, March 1, 2026')
  await page.getByRole('gridcell', { name: 'Tuesday, March 17, 2026' }).click()
  expect(onChange.mock.lastCall!.map(Number)).toEqual(Array(2).fill(+new Date(2026, 2, 17)))
})

// Without times, one day runs from its first minute to its last. With times, both ends get the one
// time that is set, and two days left alone keep midnight.
test.each([
  { timePicker: false, days: [15], change: ['15 00:00', '15 23:59'] },
  { timePicker: true, days: [15], isLater: true, change: ['15 01:00', '15 01:00'] },
  { timePicker: true, days: [15, 17], change: ['15 00:00', '17 00:00'] },
])('a range can do with one day: %o', async ({ timePicker, days, isLater, change }) => {
  vi.useRealTimers()
  const onChange = vi.fn()
  show(DatePicker, { range: true, options: { timePicker }, onChange })
  // The space and the comma keep the number from matching a part of the year.
  const dayCell = (day: number) => page.getByRole('gridcell', { name: ` ${day},` }).first()
  for (const day of days) await dayCell(day).click()
  if (isLater) await page.getByRole('button', { name: 'Hours +' }).click()
  await page.getByRole('button', { name: 'Apply' }).click()
  const told = () => (onChange.mock.lastCall as dayjs.Dayjs[]).map((date) => date.format('D HH:mm'))
  await expect.poll(told).toEqual(change)
})

// Three presses from midnight make 03:00, even when the test runs earlier in the day than that.
test('today has any time of day, like every other day', async () => {
  vi.useRealTimers()
  const onChange = vi.fn()
  show(DatePicker, { range: true, options: { timePicker: true }, onChange })
  await page
    .getByRole('gridcell', { name: dayjs().format('dddd, MMMM D, YYYY') })
    .first()
    .click()
  for (let hour = 0; hour < 3; hour++) await page.getByRole('button', { name: 'Hours +' }).click()
  await page.getByRole('button', { name: 'Apply' }).click()
  expect((onChange.mock.lastCall as dayjs.Dayjs[]).map((date) => date.format('HH:mm'))).toEqual([
    '03:00',
    '03:00',
  ])
})

// Only one cell can be reached by Tab, and the arrows move on from there. The first Enter picks
// the 16th and leaves the focus on it; the second applies it as both ends.
test('by keyboard one day is a stop, and Enter pressed again applies it', async () => {
  vi.useRealTimers()
  const onChange = vi.fn()
  show(DatePicker, { range: true, options: { timePicker: true }, onChange })
  const stops = () => document.querySelectorAll('[role="gridcell"][tabindex="0"]')
  await expect.poll(stops).toHaveLength(1)
  ;(page.getByRole('gridcell', { name: ' 15,' }).first().element() as HTMLElement).focus()
  await userEvent.keyboard('{ArrowRight}{Enter}')
  expect(onChange).not.toHaveBeenCalled()
  expect([...stops()]).toEqual([document.activeElement])
  await userEvent.keyboard('{Enter}')
  expect((onChange.mock.lastCall as dayjs.Dayjs[]).map((date) => date.format('D'))).toEqual(['16', '16'])

  // The focused day may be missing from the new month, yet Tab must still find exactly one cell.
  await page.getByRole('button', { name: 'Next month' }).click()
  await userEvent.keyboard('{Tab}')
  expect([...stops()]).toEqual([document.activeElement])
})

// Shift does nothing by itself and stands for any harmless key: the pick is reported once the
// picker is unmounted. After Escape there is no call at all, hence `undefined`.
test.each([
  { key: 'Shift', timePicker: false, change: ['15', '15'] },
  { key: 'Shift', timePicker: true, change: ['15', '15'] },
  { key: 'Escape', timePicker: true, change: undefined },
])(
  'a picked day counts when the calendar goes, but not after Escape: %o',
  async ({ key, timePicker, change }) => {
    vi.useRealTimers()
    const onChange = vi.fn()
    const isOpen = ref(true)
    const picker = () => h(DatePicker, { range: true, options: { keepsPick: true, timePicker }, onChange })
    show(() => isOpen.value && picker(), {})
    await page.getByRole('gridcell', { name: ' 15,' }).first().click()
    // Apply is enabled once the pick has arrived; a key pressed sooner might come before it.
    await expect.element(page.getByRole('button', { name: 'Apply' })).toBeEnabled()
    await userEvent.keyboard(`{${key}}`)
    expect(onChange).not.toHaveBeenCalled()
    isOpen.value = false
    // Vue removes the picker in its next update, not at the assignment.
    await nextTick()
    expect((onChange.mock.lastCall as dayjs.Dayjs[] | undefined)?.map((date) => date.format('D'))).toEqual(
      change,
    )
  },
)

test('Escape reaches what is around the calendar', async () => {
  // While the clock stands, Vue takes every event for older than its listeners.
  vi.useRealTimers()
  const onKeydown = vi.fn()
  show(DatePicker, { options: { timePicker: true }, onKeydown })
  // A day and a time control, with one Escape each: two calls mean that neither swallows the key
  // nor passes it on twice.
  for (const control of [
    page.getByRole('gridcell').first(),
    page.getByRole('button', { name: /Hours/ }).first(),
  ]) {
    await expect.element(control).toBeVisible()
    control.element().focus()
    await userEvent.keyboard('{Escape}')
  }
  expect(onKeydown).toHaveBeenCalledTimes(2)
})
