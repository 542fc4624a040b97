import { afterEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h, shallowRef, type App } from 'vue'
import '@/styles/tokens.css'
import '@/styles/base.css'
import '@/app/modules'
import '@/app/cardModules'
import { makeGroup } from '@/app/card/store/fixtures'
import { openLayer } from '@/app/common/layers/layers'
import type { CardGroup } from '@/services/records'
import CalendarWidget from './CalendarWidget.vue'

const milestone = (id: number, day: number) => {
  const date = `2024-03-${day}`
  return makeGroup(id, { title: `Milestone ${id}`, start_date: date, end_date: date })
}
const groups = shallowRef<CardGroup[]>([])
const addOn = (day: number) => (groups.value = [...groups.value, milestone(groups.value.length + 1, day)])

let app: App
/** Too low for the month, at noon on a Sunday. */
async function mount(): Promise<void> {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2024, 2, 17, 12), shouldAdvanceTime: true })
  groups.value = [10, 17, 24, 31].flatMap((day) =>
    [0, 1, 2, 3].map((more) => milestone(day * 10 + more, day)),
  )
  app = createApp(() => h(CalendarWidget, { groups: groups.value, style: 'width: 700px; height: 240px' }))
  app.mount(document.body.appendChild(document.createElement('main')))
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
  await page.getByRole('button', { name: 'Next Month' }).click()
  await page.getByRole('button', { name: 'Today' }).click()
  await expect.element(event(170)).toBeInViewport()
})

test('the keyboard keeps its event and its place when others change, also behind a dialog', async () => {
  await mount()
  while (document.activeElement !== event(100).element()) await userEvent.tab()
  await expect.element(event(100)).toBeInViewport()
  // The library takes scrolling for ended after half a second, and gives no sign of it.
  await new Promise((done) => setTimeout(done, 600))
  addOn(24)
  await expect.element(event(17)).toBeVisible()
  await expect.element(event(100)).toHaveFocus()

  const close = openLayer({ element: document.createElement('div'), modal: true, close() {} })
  addOn(24)
  await expect.poll(() => document.querySelectorAll('.calendar-event').length).toBe(18)
  await expect.element(page.getByText('Milestone 18', { exact: true })).toBeVisible()
  close()
  await expect.element(event(100)).toHaveFocus()
  await expect.element(event(100)).toBeInViewport()
})
