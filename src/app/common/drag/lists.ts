import type { Directive } from 'vue'
import type { DragList } from './types'

/** All lists that take part in dragging now, by their drop zone. */
export const lists = new Map<Element, DragList>()

const items = new WeakMap<Element, unknown>()

/**
 * `v-drag-item="card"`: says which item an element of a list shows. Items that don't show have no element,
 * or one that is `hidden`.
 */
export const vDragItem: Directive<HTMLElement, unknown> = {
  created: (element, { value }) => void items.set(element, value),
  updated: (element, { value }) => void items.set(element, value),
}

export const itemOf = (element: Element): unknown => items.get(element)

export const listsOf = (group: string): DragList[] =>
  [...lists.values()].filter((list) => list.options.group === group)

/** The innermost list of the group around an element. */
export function listAround(element: Element | null, group: string): DragList | null {
  for (let at = element; at; at = at.parentElement) {
    const list = lists.get(at)
    if (list?.options.group === group) return list
  }
  return null
}
