import { Drag } from './Drag'
import { itemOf } from './lists'
import { awaitLift, holdWhile, mayLift } from './pointer'
import type { DragList } from './types'

/** Presses that an inner list has taken: items may hold lists of their own. */
const taken = new WeakSet<Event>()

/** Waits for presses on the list's items and turns them into drags. Answers the end of it. */
export function watchPress(list: DragList): () => void {
  const { element, options } = list
  let drag: Drag | null = null
  let press: AbortController | undefined
  let hold: AbortController | undefined

  const onDown = (event: PointerEvent) => {
    if (!mayLift(event) || drag || taken.has(event)) return
    if (list.isOpen && !list.isOpen()) return
    const pressed = event.target as Element
    const item = itemElement(pressed, list)
    if (!item) return
    if (options.handle && !pressed.closest(options.handle)) return
    taken.add(event)

    const lift = (at: PointerEvent) => {
      // It may have gone while the list was busy.
      if (item.isConnected) drag = new Drag(list, item, event, at, () => (drag = null))
    }
    press = awaitLift(event, options, (at) => {
      if (list.isBusy?.()) hold = holdWhile(list.isBusy, event, at, lift)
      else lift(at)
    })
  }
  // Links and pictures would start the browser's own dragging.
  const onNativeDrag = (event: Event) => {
    if (itemElement(event.target as Element, list)) event.preventDefault()
  }
  // Keeps the page still under a lifted item; works only when it is there before the finger comes down.
  const onTouchMove = (event: Event) => {
    const isHeld = drag || hold?.signal.aborted === false
    if (isHeld && event.cancelable) event.preventDefault()
  }

  element.addEventListener('pointerdown', onDown)
  element.addEventListener('dragstart', onNativeDrag)
  element.addEventListener('touchmove', onTouchMove, { passive: false })
  return () => {
    press?.abort()
    hold?.abort()
    drag?.finish(false)
    element.removeEventListener('pointerdown', onDown)
    element.removeEventListener('dragstart', onNativeDrag)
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
