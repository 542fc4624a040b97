/*
 * Mounts the widget header in a real browser, in a box of a chosen width, and measures the result.
 * The style sheets are imported because font sizes and button positions depend on them.
 */
import { expect, onTestFinished, test } from 'vitest'
import { page } from 'vitest/browser'
import { createApp, h } from 'vue'
import '@/styles/tokens.css'
import '@/styles/base.css'
import '@/app/common'
import WidgetHeader from './WidgetHeader.vue'

function mount(props: object, width: string): HTMLElement {
  const box = document.body.appendChild(document.createElement('div'))
  box.style.width = width
  const app = createApp(() => h(WidgetHeader, { title: 'Placed the old way', help: () => '', ...props }))
  app.mount(box)
  // Registered at mounting, so the page is cleared even when an expectation fails.
  onTestFinished(() => {
    app.unmount()
    box.remove()
  })
  return box
}

test('a title that is a hair too long shrinks, and keeps its end', async () => {
  const box = mount({}, 'max-content')
  const heading = page.getByRole('heading').element() as HTMLElement
  // The title takes another width when its font comes.
  await document.fonts.load(getComputedStyle(heading).font)
  // The box first fits its content exactly, then loses a fifth of a pixel: 180 would become 179.8.
  // The new font size is polled for, as it need not be there at once.
  box.style.width = `${box.getBoundingClientRect().width - 0.2}px`
  await expect.poll(() => heading.style.fontSize).toBe('13px')
})

test('the buttons of a narrow widget stay inside of it', () => {
  const box = mount({ movable: true, editable: true, onToggleExpand: () => {} }, '100px')
  const { left } = box.getBoundingClientRect()
  const buttons = [...box.querySelectorAll('button')]
  // Without the count, the loop would also pass if no button were found.
  expect(buttons).toHaveLength(4)
  for (const button of buttons) expect(button.getBoundingClientRect().left).toBeGreaterThanOrEqual(left)
})
