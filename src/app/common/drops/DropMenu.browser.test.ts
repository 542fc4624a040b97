/*
 * Drives DropMenu in a browser: a draw function is mounted, the toggle is pressed, and the
 * loading, building and focus of the menu are checked. Refs that are read while drawing, or by the
 * menu's config, let a test change what is shown after mounting. Assertions that retry are used
 * where the menu answers later than the press, and the app is unmounted after each test.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { createApp, h, shallowRef, type App, type VNode } from 'vue'
import '@/app/common'
import '@/styles/tokens.css'
import { Deferred } from '../deferred'
import { valueWatch, type MenuItemSpec, type MenuSpec } from '../menu'
import DropMenu from './DropMenu.vue'

let app: App
function mount(draw: () => VNode) {
  app = createApp(draw)
  app.mount(document.body.appendChild(document.createElement('div')))
}
afterEach(() => app.unmount())

const toggle = page.getByRole('button', { name: 'Toggle' })
const item = page.getByRole('button', { name: 'Item' })
const menu = { config: [{ label: 'Item' }] }

test('a menu is built after one load, which is tried again when it has failed', async () => {
  const answer = new Deferred()
  const load = vi.fn().mockRejectedValueOnce(new Error()).mockReturnValue(answer.promise)
  const build = vi.fn(() => menu)
  const label = shallowRef('Toggle')
  mount(() => h(DropMenu, { menu: () => build(), load, ariaLabel: label.value }, () => 'Toggle'))
  // The first press gets the rejected load, the second starts another and the third comes while
  // that one is pending, so three presses make two loads.
  for (let press = 0; press < 3; press++) await toggle.click()
  expect(load).toHaveBeenCalledTimes(2)
  expect(build).not.toHaveBeenCalled()
  answer.settle()
  await expect.element(item).toHaveFocus()

  // Drawing again hands DropMenu a new menu function. That must not build the menu anew, so the
  // count is still one after the closing press.
  label.value = 'Toggle, drawn again'
  await toggle.click()
  await expect.element(item).not.toBeInTheDocument()
  expect(build).toHaveBeenCalledOnce()
  await toggle.click()
  await expect.element(item).toBeVisible()
  expect([load.mock.calls.length, build.mock.calls.length]).toEqual([2, 2])
})

const none = { label: 'None', action() {}, focusOnLoad: false }
test.each<[string, MenuItemSpec[], string]>([
  ['the present choice', [none, { label: 'Rail', action() {}, selected: () => true }], 'Rail'],
  ['no item that takes something away', [none, { label: 'Rail', action() {} }], 'NoneRail'],
  ['no choice that a press takes back', [{ label: 'Rail', enableActionOnselected: true }, none], 'RailNone'],
  ['no box that is checked', [{ label: 'Rail', checkbox: true, value: true, toggle() {} }], 'Rail'],
  [
    'the colour that is chosen',
    [{ subheader: 'Rail' }, { colorpicker: true, getValue: () => '#009FB7', action() {} }],
    'Turquoise #009FB7',
  ],
])('the keys begin at %s, also when it comes late', async (_what, choices, focused) => {
  const items = shallowRef<MenuItemSpec[]>([{ label: 'Loading', focusOnLoad: false }])
  const menu: MenuSpec = {
    config: () => () => items.value,
    options: { watch: valueWatch(() => items.value) },
  }
  mount(() => h(DropMenu, { menu }, () => 'Toggle'))
  await toggle.click()
  await expect.element(page.getByRole('button', { name: 'Loading' })).toBeVisible()
  items.value = choices
  await expect.element(page.getByText('Rail')).toBeVisible()
  // The default parameter is evaluated at each call, so polling reads the element that has the
  // focus by then. The text of several items, as in "NoneRail", means that the focus is on an
  // element around them and on no single item.
  const named = ({ ariaLabel, textContent } = document.activeElement!) => ariaLabel ?? textContent
  await expect.poll(() => named()).toBe(focused)
})

test('a menu that is forced open from the start opens, with the focus on what it is for', async () => {
  const config = [
    { subheader: 'Where', help: 'Why' },
    { label: 'Else' },
    { label: 'Item', focusOnLoad: true },
  ]
  mount(() => h(DropMenu, { menu: { config }, forceOpen: true }, () => 'Toggle'))
  await expect.element(item).toHaveFocus()
})
