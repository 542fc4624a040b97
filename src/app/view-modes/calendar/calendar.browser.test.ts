/*
 * Drives the calendar widget in a real browser with four milestones on each of four Sundays in
 * March 2024. The tests scroll, tab and drag, and replace the shared `groups` to have the widget
 * draw again. Each test calls `mount` itself, and the clean-up after it relies on that.
 */
import type { Dayjs } from 'dayjs'
import { afterEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h, nextTick, shallowRef, type App } from 'vue'
import '@/styles/tokens.css'
import '@/styles/base.css'
import '@/app/modules'
import '@/app/cardModules'
import { makeGroup } from '@/app/card/store/fixtures'
import { openLayer } from '@/app/common/layers/layers'
import { services } from '@/app/registry'
import type { CardGroup } from '@/services/records'
import CalendarWidget from './CalendarWidget.vue'
import type { CalendarWidgetProps } from './widgetProps'

/**
 * The day goes into the text without padding, so it needs two digits.
 */
const milestone = (id: number, day: number) => {
  const date = `2024-03-${day}`
  return makeGroup(id, { title: `Milestone ${id}`, start_date: date, end_date: date })
}
const groups = shallowRef<CardGroup[]>([])
/**
 * Replaces the whole array, since a shallow ref does not notice changes within it.
 */
const moveTo = (day: number, id: number) =>
  (groups.value = groups.value.map((group) => (group.id === id ? milestone(id, day) : group)))

let app: App
/** Too low for the month, at noon on a Sunday. */
async function mount(more: CalendarWidgetProps & { style?: string } = {}): Promise<void> {
  // Only `Date` is faked, so real timers still run while the widget takes 17 March 2024 for today.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 2, 17, 12), shouldAdvanceTime: true })
  // An id is ten times the day plus 0 to 3: 170 is the first milestone of 17 March.
  groups.value = [10, 17, 24, 31].flatMap((day) =>
    [0, 1, 2, 3].map((more) => milestone(day * 10 + more, day)),
  )
  app = createApp(() =>
    h(CalendarWidget, { groups: groups.value, style: 'width: 700px; height: 240px', ...more }),
  )
  app.mount(document.body.appendChild(document.createElement('main')))
  // Waits until the widget has drawn and scrolled to today's week, so that the tests start from
  // there.
  await expect.element(event(170)).toBeInViewport()
}
afterEach(() => {
  app.unmount()
  document.body.replaceChildren()
  vi.useRealTimers()
})

const event = (id: number) => page.getByRole('button', { name: `Milestone ${id}`, exact: true })

test('"Today" scrolls to the last day of a week too', async () => {
  await mount()
  await page.getByRole('button', { name: 'Next period' }).click()
  await page.getByRole('button', { name: 'Today' }).click()
  await expect.element(event(170)).toBeInViewport()
})

test('the keyboard stays with its event when that moves to another day, also behind a dialog', async () => {
  await mount()
  while (document.activeElement !== event(100).element()) await userEvent.tab()
  await expect.element(event(100)).toBeInViewport()
  moveTo(24, 100)
  // The move must be drawn before the focus is checked, or the check could pass on the old
  // element.
  await expect.element(page.getByRole('cell', { name: 'March 24' })).toHaveTextContent('Milestone 100')
  await expect.element(event(100)).toHaveFocus()

  // With a modal layer open, the event moves once more. Its focus is checked only after the layer
  // has closed.
  const close = openLayer({ element: document.createElement('div'), modal: true, close() {} })
  moveTo(10, 100)
  await expect.poll(() => document.querySelector('.calendar-event')?.textContent).toContain('Milestone 100')
  close()
  await expect.element(event(100)).toHaveFocus()
})

test('what is let go on the number of a day is on that day, though it has passed a full one', async () => {
  // `groupToEvent` makes milestones that cannot be edited, so this source overrides that to let
  // them be dragged.
  const onChange = vi.fn()
  const eventSource: CalendarWidgetProps['eventSource'] = (_start, _stop, _zone, show) =>
    show(groups.value.map((group) => ({ ...services.calendarWidget.groupToEvent(group), editable: true })))
  await mount({ eventSource, onChange, editable: true, style: 'width: 700px; height: 800px' })
  const number = page.getByRole('cell', { name: 'March 24' }).getByText('24', { exact: true })
  // The pointer goes from the middle of milestone 310, over the full 17 March, to the number of 24
  // March.
  const way = [event(310), event(170), number].map((goal) => {
    const { x, y, width, height } = goal.element().getBoundingClientRect()
    return { clientX: x + width / 2, clientY: y + height / 2, bubbles: true, isPrimary: true, pointerId: 1 }
  })
  for (const [type, at] of [
    ['down', way[0]],
    ['move', way[1]],
    ['move', way[1]],
    ['move', way[2]],
    ['up', way[2]],
  ] as const) {
    // Each event goes to whatever lies under the pointer at that moment, as it would with a real
    // one.
    document.elementFromPoint(at.clientX, at.clientY)!.dispatchEvent(new PointerEvent(`pointer${type}`, at))
    await nextTick()
  }
  const [start] = onChange.mock.lastCall as [Dayjs]
  expect(start.format('D MMMM')).toBe('24 March')
})
