import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h, ref } from 'vue'
import '@/app/common'
import '@/app/common/withCards'
import ContentEditor from './ContentEditor.vue'

/**
 * Mocks are lifted above the imports, so what their factory uses must be hoisted too.
 */
const { arrival, arrive } = vi.hoisted(() => {
  let arrive = () => {}
  return { arrival: new Promise<void>((resolve) => (arrive = resolve)), arrive: () => arrive() }
})
vi.mock('../../rich-text/RichTextEditor.vue', async (load) => {
  await arrival
  return load()
})

test('an editor whose code arrives late goes on where its stand-in was typed in', async () => {
  const app = createApp(() => h(ContentEditor, { label: 'Text' }))
  app.mount(document.body.appendChild(document.createElement('main')))
  const field = page.getByRole('textbox', { name: 'Text' })
  await field.click()
  await userEvent.keyboard('One ')
  expect(field.element().tagName).toBe('TEXTAREA')
  arrive()
  await expect.element(page.getByRole('button', { name: 'Insert image' })).toBeVisible()
  await userEvent.keyboard('two')
  expect(field.element().textContent).toBe('One two')
  app.unmount()
})

test('a text keeps its place while others write above it', async () => {
  const above = ref(800)
  const app = createApp(() =>
    h('div', { style: 'height: 400px; overflow: auto' }, [
      h('div', { key: above.value, style: `height: ${above.value}px` }),
      h(ContentEditor, { label: 'Text', forceEditor: 'markdown' }),
    ]),
  )
  app.mount(document.body.appendChild(document.createElement('main')))
  const field = page.getByRole('textbox', { name: 'Text' })
  await field.click()
  const top = () => Math.round(field.element().getBoundingClientRect().top)
  const place = top()
  // From 800 the block grows by 200, shrinks by 400 and grows by 300; the container must scroll by
  // as much each time.
  for (const height of [1000, 600, 900]) {
    above.value = height
    // Two frames leave time for layout and for the scroll correction.
    await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)))
    expect(top()).toBe(place)
  }
  app.unmount()
})
