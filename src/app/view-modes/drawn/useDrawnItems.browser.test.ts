/*
 * Mounts a scrolled list in a real page and checks which of its items `useDrawnItems` gives
 * elements. `mount` hands back the items, the scroller, a reader of the ids that stand in the
 * page, and `reveal`; the app is taken down after each test.
 */
import { afterEach, expect, test } from 'vitest'
import { createApp, h, shallowRef, useTemplateRef, withDirectives, type App } from 'vue'
import { vDragItem } from '@/app/common/drag'
import { useDrawnItems } from './useDrawnItems'

interface Item {
  id: number
  height: number
}

let app: App
afterEach(() => {
  app.unmount()
  document.body.replaceChildren()
})

/** A scrolled list of items that are 40 to 80 pixels high. */
function mount(count: number) {
  // Heights repeat as 40, 60, 80, so an item takes 60 pixels on average.
  const make = (id: number): Item => ({ id, height: 40 + (id % 3) * 20 })
  const items = shallowRef(Array.from({ length: count }, (_, id) => make(id)))
  let reveal: (item: Item) => Promise<unknown>
  app = createApp({
    setup() {
      const [area, list] = ['area', 'list'].map((name) => useTemplateRef<HTMLElement>(name))
      const drawn = useDrawnItems({
        // Getters, because the template refs are still null during setup.
        items: () => items.value,
        scroller: () => area.value!,
        container: () => list.value!,
      })
      ;({ reveal } = drawn)
      return () => {
        const draw = (item: Item) =>
          withDirectives(h('p', { key: item.id, style: `height: ${item.height}px; margin: 0` }, item.id), [
            [vDragItem, item],
          ])
        return h('div', { ref: 'area', style: 'height: 400px; overflow: auto' }, [
          h(
            'div',
            { ref: 'list', style: [{ border: '0 solid' }, drawn.room.value] },
            drawn.drawn.value.map(draw),
          ),
        ])
      }
    },
  })
  app.mount(document.body.appendChild(document.createElement('main')))
  const area = document.querySelector('main')!.firstElementChild!
  const drawn = () => [...document.querySelectorAll('p')].map((element) => Number(element.textContent))
  return { items, make, area, drawn, reveal: (item: Item) => reveal(item) }
}

test('a short list is complete, and stays so', async () => {
  const { items, make, drawn } = mount(25)
  await expect.poll(() => drawn().length).toBe(25)
  await new Promise(requestAnimationFrame)
  items.value = [make(99), ...items.value]
  // Only Vue's flush has run, no further frame: a list that was once complete draws its new item
  // at once, 25 + 1 = 26.
  await Promise.resolve()
  expect(drawn()).toHaveLength(26)
})

test('of a long list, what shows is drawn, wherever it is scrolled', async () => {
  const { items, area, drawn, reveal } = mount(1000)
  // All 1000 items come to about 60,000 pixels, nearly all of it border in place of items that
  // aren't drawn.
  await expect.poll(() => area.scrollHeight).toBeGreaterThan(30_000)
  area.scrollTop = area.scrollHeight
  await expect.poll(() => drawn().at(-1)).toBe(999)
  expect(drawn().length).toBeLessThan(40)

  // Ids equal indexes here. Item 500 has no element while the list stands at its end, so `reveal`
  // must draw it before it can scroll to it.
  await reveal(items.value[500])
  const element = [...document.querySelectorAll('p')].find(({ textContent }) => textContent === '500')!
  const { top, bottom } = element.getBoundingClientRect()
  const shown = area.getBoundingClientRect()
  expect(top >= shown.top && bottom <= shown.bottom).toBe(true)
})
