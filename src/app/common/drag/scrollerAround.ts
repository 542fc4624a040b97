import { DragScrollHelper } from './DragScrollHelper'
import type { DragState } from './types'

/** Scrolls the nearest area around a dragged item when the item comes near its top or bottom. */
export function scrollerAround<Item, Owner>(drag: DragState<Item, Owner>): DragScrollHelper | undefined {
  const { element, size, grab } = drag
  let scrollable = element.parentElement
  while (scrollable && !/auto|scroll/.test(getComputedStyle(scrollable).overflowY))
    scrollable = scrollable.parentElement
  if (!scrollable) return
  return new DragScrollHelper({
    scrollable,
    tolerance: 'border',
    threshold: { top: 50, bottom: 50 },
    draggable: { width: size.width, height: Math.min(size.height, 300), mousePosition: grab },
  })
}
