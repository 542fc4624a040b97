/*
 * Moves sections of a keyed list under `vSteady` while somebody writes in one and has scrolled
 * another. It runs with the browser's own `moveBefore`, if there is one, and without, where the
 * directive must restore focus, cursor and scrolling itself.
 */
import { expect, onTestFinished, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { createApp, h, nextTick, shallowRef, withDirectives } from 'vue'
import { vSteady } from './vSteady'

const { moveBefore } = Element.prototype

test.each([
  { browser: 'that can', moveBefore },
  { browser: 'that cannot', moveBefore: undefined },
])(
  'what is moved keeps its cursor and scroll position in a browser $browser do so itself',
  async (browser) => {
    Element.prototype.moveBefore = browser.moveBefore
    const order = shallowRef(['input', 'div', 'p'])
    const app = createApp(() =>
      withDirectives(
        h(
          'main',
          order.value.map((tag) =>
            h('section', { key: tag, style: 'height: 4rem; overflow: auto' }, [
              h(tag, { contenteditable: tag === 'div', style: 'display: block; height: 9rem' }),
            ]),
          ),
        ),
        [[vSteady]],
      ),
    )
    app.mount(document.body.appendChild(document.createElement('div')))
    onTestFinished(() => {
      app.unmount()
      Element.prototype.moveBefore = moveBefore
    })

    const list = document.querySelector('main')!
    const read = list.querySelector('p')!.parentElement!
    // The directive knows of this only by the scroll event, which comes later, during the typing
    // below.
    read.scrollTop = 30
    for (const tag of ['input', 'div']) {
      const field = list.querySelector<HTMLInputElement>(tag)!
      field.focus({ preventScroll: true })
      await userEvent.keyboard('word{ArrowLeft}{ArrowLeft}')
      // Both orders are read before the first is applied, so the second puts the list back for the
      // next field.
      for (const moved of [order.value.toReversed(), order.value]) {
        order.value = moved
        await nextTick()
        // A kept cursor makes wo-rd of word, then wo--rd.
        await userEvent.keyboard('-')
      }
      expect(field.value ?? field.textContent).toBe('wo--rd')
    }
    expect(read.scrollTop).toBe(30)
  },
)
