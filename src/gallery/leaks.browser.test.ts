import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { cdp } from 'vitest/browser'
import { createApp, type Component } from 'vue'
import '@/app/common'
import { shareAppContext } from '@/app/common/layers/mountApart'
import './connection'
import '@/styles/tokens.css'

const sections = import.meta.glob<{ default: Component }>([
  './sections/*.vue',
  // These open nothing.
  '!./sections/{CardTiles,FormWidgets,MarkdownTexts,TextComposers}.vue',
  // These need stores that other sections replace.
  '!./sections/{CardPickers,OptionForms,Writing}.vue',
])
const rounds = 5

const isOpen = () => !!document.querySelector('.drop, .modal-window')
const wait = (condition: () => boolean) => vi.waitUntil(condition, { interval: 5, timeout: 20_000 })

async function openAndClose(buttons: HTMLElement[]): Promise<void> {
  for (const button of buttons) {
    button.click()
    await wait(() => isOpen() && !document.querySelector('.loading-mark'))
    const close = document.querySelector<HTMLElement>('.modal-close')
    if (close) close.click()
    else document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
    await wait(() => !isOpen())
  }
  // What has closed is taken down with the next frame.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve, 50)))
}

/** All nodes that the page keeps alive, and all listeners. */
async function count(): Promise<{ nodes: number; jsEventListeners: number }> {
  await cdp().send('HeapProfiler.collectGarbage')
  return cdp().send('Memory.getDOMCounters')
}

// The development build of Vue keeps every component of its first three seconds for its tools.
beforeAll(async () => {
  createApp({ render: () => null }).mount(document.createElement('div'))
  await new Promise((resolve) => setTimeout(resolve, 3100))
})

test.each(Object.entries(sections))(
  'nothing that %s opens stays behind',
  { timeout: 120_000 },
  async (_, load) => {
    const root = document.createElement('div')
    // A mouse that another test has left here would open drops of its own.
    root.style.pointerEvents = 'none'
    document.body.append(root)
    const app = createApp((await load()).default).use(shareAppContext)
    app.mount(root)
    onTestFinished(() => {
      app.unmount()
      root.remove()
    })
    const buttons = [...root.querySelectorAll<HTMLElement>('[aria-haspopup]:not(:disabled)')]
    expect(buttons).not.toHaveLength(0)
    await openAndClose(buttons)
    const before = await count()
    for (let round = 0; round < rounds; round++) await openAndClose(buttons)
    // A timer may hold a dialog for a moment longer. What leaks never goes.
    await vi.waitFor(
      async () => {
        const after = await count()
        expect(after.nodes - before.nodes).toBeLessThan(rounds * buttons.length)
        expect(after.jsEventListeners - before.jsEventListeners).toBeLessThan(rounds)
      },
      { interval: 200, timeout: 20_000 },
    )
  },
)
