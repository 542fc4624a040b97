/*
 * Exercises drops through one shared Dropdown with real clicks, keys and drags, and with
 * dispatched events where a press must stay unfinished or the timing must be exact. Each test gets
 * three fresh buttons and a Screen of its own, whose end destroys the drops that were opened on
 * it. `isOpened` changes as soon as a drop opens or closes, while the destruction after a close
 * comes later and has to be awaited.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h } from 'vue'
import { Screen } from '@/app/screen'
import type { Drop } from './drop'
import type { DropConfig } from './dropConfig'
import { Dropdown } from './dropdown'
import '@/styles/tokens.css'

const dropdown = new Dropdown()
let screen: Screen
/**
 * Locators look up their element at each use, so they outlive the markup that is replaced before
 * each test.
 */
const [first, second, outside] = ['First', 'Second', 'Outside'].map((text) =>
  page.getByRole('button', { name: text }),
)
const field = page.getByRole('textbox')
const content = () => h('div', [h('input'), h('button', 'Inside')])

const open = (target = first, config?: DropConfig) =>
  dropdown.open(target.element() as HTMLElement, screen, { content, ...config })

beforeEach(() => {
  screen = new Screen()
  document.body.innerHTML = `<div style="display: flex; gap: 300px; padding: 60px">
    <button>First</button><button>Second</button><button>Outside</button></div>`
})
afterEach(() => screen.end())

test('clicks on the target and elsewhere close the drop, and the focus comes back', async () => {
  // A drop that is destroyed on closing could not be opened again by the second click.
  const drop = open(first, { _destroyOnClose: false })
  expect(drop.element!.contains(document.activeElement)).toBe(true)
  await first.click()
  expect(drop.isOpened()).toBe(false)
  await first.click()
  expect(drop.isOpened()).toBe(true)
  await page.getByRole('button', { name: 'Inside' }).click()
  expect(drop.isOpened()).toBe(true)
  await userEvent.keyboard('{Escape}')
  expect(drop.isOpened()).toBe(false)
  expect(document.activeElement).toBe(first.element())
})

test('a handler that toggles the drop by the same click toggles it once', async () => {
  let drop: Drop | undefined
  first.element().addEventListener('click', () => {
    drop = dropdown.toggle(drop, first.element() as HTMLElement, screen, { content, _destroyOnClose: false })
  })
  for (const isOpened of [true, false]) {
    await first.click()
    expect(drop?.isOpened()).toBe(isOpened)
  }
})

test('text that is selected beyond the edge leaves the drop open; the next click closes it', async () => {
  const drop = open()
  // The press begins in the field and ends outside, so the browser sends the click to a common
  // ancestor outside the drop. The press in the field is what refuses that close.
  await userEvent.dragAndDrop(field, outside)
  expect(drop.isOpened()).toBe(true)
  await outside.click()
  expect(drop.isOpened()).toBe(false)
})

test('a close asked while a field is pressed is refused once; after the click none is', async () => {
  const drop = open()
  // A press without its click leaves one refusal pending, which the first close uses up.
  field.element().dispatchEvent(new MouseEvent('mousedown', { bubbles: true }))
  drop.close()
  expect(drop.isOpened()).toBe(true)
  drop.close()
  expect(drop.isOpened()).toBe(false)

  const other = open(second)
  await field.click()
  await userEvent.keyboard('text')
  other.close()
  expect(other.isOpened()).toBe(false)
})

test('one drop is open at a time, but for those that ask to leave the others and those inside one', () => {
  const one = open(first)
  const two = open(second, { _closeOtherDrops: false })
  expect([one.isOpened(), two.isOpened()]).toEqual([true, true])
  // The target lies inside `two`, so `closeOthers` spares that drop and closes `one`, which `two`
  // had left open.
  const inside = dropdown.open(two.element!.querySelector('button')!, screen, { content })
  expect([one.isOpened(), two.isOpened(), inside.isOpened()]).toEqual([false, true, true])
})

test('a drop ends with its screen, and with its closing unless it is kept', async () => {
  const kept = open(first, { _destroyOnClose: false })
  const gone = open(second)
  gone.close()
  // Closing removes the layer at once, but `destroy` runs in the next animation frame.
  await vi.waitFor(() => expect(gone.element).toBeNull())
  expect(kept.element).not.toBeNull()
  kept.open()
  screen.end()
  expect(kept.element).toBeNull()
  expect(document.querySelector('.drop')).toBeNull()
  expect(dropdown.toggle(kept, first.element() as HTMLElement, new Screen(), { content })).not.toBe(kept)
})

test.each([
  { hoverOpenDelay: 100, hoverCloseDelay: 100, openDelay: 1, closeDelay: 1 },
  { openDelay: 100, closeDelay: 100 },
])('the mouse opens the drop by resting on the target and may move into it: %o', (delays) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const drop = open(first, { openOn: 'hover', _autoOpen: false, ...delays })
  const move = (name: 'enter' | 'leave', element: Element, time: number) => {
    element.dispatchEvent(new PointerEvent(`pointer${name}`, { pointerType: 'mouse' }))
    vi.advanceTimersByTime(time)
    return drop.isOpened()
  }
  const target = first.element()
  // The moves of an array run in order. Leaving after 90 of 100 ms cancels the opening, so the
  // drop is still closed 200 ms later. In the first row, an `openDelay` of 1 ms would have opened
  // it if it counted.
  expect([move('enter', target, 90), move('leave', target, 200)]).toEqual([false, false])
  expect([move('enter', target, 100), move('leave', target, 90)]).toEqual([true, true])
  // Entering the drop 90 ms after leaving the target calls off the close that was due at 100 ms.
  expect([move('enter', drop.element!, 200), move('leave', drop.element!, 100)]).toEqual([true, false])
  vi.useRealTimers()
})

test('a drop above its target stays there when it becomes lower', () => {
  first.element().parentElement!.style.paddingTop = `${innerHeight - 200}px`
  const drop = open()
  // In a window 800 high the target sits near 600, so a height of 300 fits only above it. A height
  // of 40 would fit below too, but the drop must still begin above 560.
  for (const height of [300, 40]) {
    drop.element!.style.height = `${height}px`
    drop.position()
    expect(drop.element!.offsetTop).toBeLessThan(innerHeight - 200 - height)
  }
})

test('on a phone the drop is a sheet, and a tap above it reaches nothing below', async () => {
  await page.viewport(390, 800)
  const drop = open(first, { openOn: 'hover' })
  const { left, width, bottom } = drop.element!.getBoundingClientRect()
  await vi.waitFor(() => expect({ left, width, bottom }).toMatchObject({ left: 0, width: 390 }))
  const clicked = vi.fn()
  // The background stops its click from bubbling, so this listener on the body is not reached.
  document.body.addEventListener('click', clicked, { once: true })
  await userEvent.click(document.querySelector('.drop-background')!, { position: { x: 40, y: 70 } })
  expect(drop.isOpened()).toBe(false)
  expect(clicked).not.toHaveBeenCalled()
  await page.viewport(1280, 800)
})

test('a drop of a family closes only its own kind', () => {
  // The third drop passes over the first, which has no family, and closes the second, which shares
  // `rail`.
  const drops = [open(first), open(second, { family: 'rail' }), open(outside, { family: 'rail' })]
  expect(drops.map((drop) => drop.isOpened())).toEqual([true, false, true])
})
