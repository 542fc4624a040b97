import { expect, onTestFinished, test } from 'vitest'
import { page } from 'vitest/browser'
import { createApp, h } from 'vue'
import '@/styles/tokens.css'
import '@/styles/base.css'
import '@/app/common'
import WidgetHeader from './WidgetHeader.vue'

test('a title that is a hair too long shrinks, and keeps its end', async () => {
  const box = document.body.appendChild(document.createElement('div'))
  box.style.width = 'max-content'
  const app = createApp(() => h(WidgetHeader, { title: 'Placed the old way', help: () => '' }))
  app.mount(box)
  onTestFinished(() => {
    app.unmount()
    box.remove()
  })
  const heading = page.getByRole('heading').element() as HTMLElement
  // The icon beside it may take another width when its font comes.
  await document.fonts.load('1em "bootstrap-icons"')
  box.style.width = `${box.getBoundingClientRect().width - 0.2}px`
  await expect.poll(() => heading.style.fontSize).toBe('13px')
})
