import { Drag } from './Drag'
import { itemOf } from './lists'
import type { DragList } from './types'

/** How long a finger rests on an item before it is lifted. A shorter touch scrolls or taps. */
const TOUCH_DELAY = 200
/** A finger that moves further than this before the item is lifted wants to scroll. */
const TOUCH_SLACK = 8

/** Parts of an item that handle presses themselves. */
const CONTROLS = 'input, textarea, select, [contenteditable="true"], [data-no-drag]'

/** Presses that an inner list has taken: items may hold lists of their own. */
const taken = new WeakSet<Event>()

/** Waits for presses on the list's items and turns them into drags. Answers the end of it. */
export function watchPress(list: DragList): () => void {
  const { element, options } = list
  let drag: Drag | null = null
  let endPress: (() => void) | null = null

  const onDown = (event: PointerEvent) => {
    if (event.button !== 0 || !event.isPrimary || drag || taken.has(event)) return
    if (list.isOpen && !list.isOpen()) return
    const pressed = event.target as Element
    const item = itemElement(pressed, list)
    if (!item || pressed.closest(CONTROLS)) return
    if (options.handle && !pressed.closest(options.handle)) return
    taken.add(event)

    const touch = event.pointerType === 'touch'
    const began = performance.now()
    const start = (at: PointerEvent) => {
      endPress?.()
      drag = new Drag(list, item, event, at, () => (drag = null))
    }
    const onMove = (move: PointerEvent) => {
      if (move.pointerId !== event.pointerId) return
      const distance = Math.hypot(move.clientX - event.clientX, move.clientY - event.clientY)
      if (touch) {
        if (distance > TOUCH_SLACK) endPress?.()
      } else if (distance >= (options.distance ?? 6) && performance.now() - began >= (options.delay ?? 0)) {
        start(move)
      }
    }
    const lift = touch ? setTimeout(() => start(event), TOUCH_DELAY) : undefined
    endPress = () => {
      clearTimeout(lift)
      for (const name of ['pointerup', 'pointercancel'] as const) window.removeEventListener(name, endPress!)
      window.removeEventListener('pointermove', onMove)
      endPress = null
    }
    window.addEventListener('pointermove', onMove)
    for (const name of ['pointerup', 'pointercancel'] as const) window.addEventListener(name, endPress)
  }
  // Links and pictures would start the browser's own dragging.
  const onNativeDrag = (event: Event) => {
    if (itemElement(event.target as Element, list)) event.preventDefault()
  }
  // A press that may become a drag selects no text.
  const onSelect = (event: Event) => {
    if (endPress || drag) event.preventDefault()
  }
  // Keeps the page still under a lifted item; works only when it is there before the finger comes down.
  const onTouchMove = (event: Event) => {
    if (drag && event.cancelable) event.preventDefault()
  }

  element.addEventListener('pointerdown', onDown)
  element.addEventListener('dragstart', onNativeDrag)
  element.addEventListener('selectstart', onSelect)
  element.addEventListener('touchmove', onTouchMove, { passive: false })
  return () => {
    endPress?.()
    drag?.finish(false)
    element.removeEventListener('pointerdown', onDown)
    element.removeEventListener('dragstart', onNativeDrag)
    element.removeEventListener('selectstart', onSelect)
    element.removeEventListener('touchmove', onTouchMove)
  }
}

/** The list's item around an element, if it may be dragged. */
function itemElement(element: Element, { container, options }: DragList): HTMLElement | null {
  let at: Element | null = element
  while (at && at.parentElement !== container) at = at.parentElement
  if (!at || itemOf(at) === undefined) return null
  return !options.draggable || at.matches(options.draggable) ? (at as HTMLElement) : null
}
