/*
 * Draws thirty scrolling lists and registers each for dragging within one shared group. When
 * `apply` puts a new array into a list's ref, Vue draws the lists again.
 */
import '@/styles/tokens.css'
import '@/styles/base.css'
import { createApp, h, shallowRef, withDirectives } from 'vue'
import { registerList, vDragItem } from '@/app/common/drag'

/** Thirty lists side by side, with so many items in all. */
const total = Number(new URLSearchParams(location.search).get('items'))
/**
 * Of 50 items, list 19 gets two, 19 and 49, while list 20 gets one, as (50 - 20) / 30 = 1.
 */
const lists = Array.from({ length: 30 }, (_, list) =>
  shallowRef(Array.from({ length: Math.ceil((total - list) / 30) }, (_, index) => list + index * 30)),
)
const item = (number: number) =>
  withDirectives(h('p', { key: number, style: 'flex: none; height: 30px; margin: 0' }, `Item ${number}`), [
    [vDragItem, number],
  ])
createApp(() =>
  lists.map(({ value }) =>
    h('section', { style: 'flex: none; width: 80px; height: 100%; overflow: auto; contain: strict' }, [
      h('div', { style: 'display: flex; flex-direction: column' }, value.map(item)),
    ]),
  ),
).mount('main')
document.querySelector('main')!.style.cssText = 'display: flex; height: 100vh'

// Needs the mounted sections, whose order is that of `lists`.
document.querySelectorAll('section').forEach((element, index) =>
  registerList<number, number>({
    element,
    container: element.firstElementChild as HTMLElement,
    owner: index,
    items: () => lists[index].value,
    apply: (items) => (lists[index].value = items),
    options: { group: 'items' },
  }),
)
