import type { Off } from '@/store/emitter'
import { awaitFocus } from '../layers/typeAhead'
import { isTextField } from '../layers/focus'
import { liesAbove } from '../layers/layers'
import type { Drop } from './drop'
import { isSheet } from './dropConfig'

const defaultHoverOpenDelay = 100
const defaultHoverCloseDelay = 200

type Listener<E extends Event> = (event: E) => void

function listen<E extends Event>(
  target: EventTarget,
  name: string,
  listener: Listener<E>,
  capture = false,
): Off {
  target.addEventListener(name, listener as EventListener, capture)
  return () => target.removeEventListener(name, listener as EventListener, capture)
}

const all =
  (...offs: Off[]): Off =>
  () =>
    offs.forEach((off) => off())

/** A phone has no pointer that could rest on something: there, taps open what a mouse opens by hovering. */
const mode = ({ options }: Drop) =>
  options.openOn === 'hover' && isSheet(options) ? 'click' : options.openOn

/** Clicks on the target open and close the drop, unless the target's own handler has just done so. */
export function toggleOnClick(drop: Drop): Off {
  return listen(drop.target, 'click', (event) => {
    if (mode(drop) !== 'click' || event.defaultPrevented || drop.changedAt >= event.timeStamp) return
    if (drop.isComing) return
    if (drop.isOpened()) drop.close(event)
    else drop.open()
  })
}

/** Keeps the keys for a drop that is on its way. Escape and a click elsewhere give it up. */
export function waitToOpen(drop: Drop): Off {
  return all(
    awaitFocus(drop.target),
    listen<KeyboardEvent>(
      window,
      'keydown',
      (event) => {
        if (event.key !== 'Escape') return
        event.preventDefault()
        event.stopPropagation()
        drop.destroy()
      },
      true,
    ),
    listen(document, 'click', (event) => event.composedPath().includes(drop.target) || drop.destroy(), true),
  )
}

/** Closes the drop at clicks that are neither in it, nor on its target, nor in anything opened above it. */
export function closeOnClickOutside(drop: Drop): Off {
  const listener = (event: MouseEvent) => {
    if (!['click', 'hover'].includes(drop.options.openOn ?? '') || drop.changedAt >= event.timeStamp) return
    const path = event.composedPath()
    if (path.includes(drop.layer) || path.includes(drop.target) || liesAbove(path[0] as Node, drop.layer))
      return
    drop.close(event)
  }
  // Before the page handles the click, which may stop it.
  return listen(document, 'click', listener, true)
}

export function closeOnResize(drop: Drop): Off {
  return listen(window, 'resize', () => drop.close())
}

/**
 * Text that is selected by dragging may be released outside the drop. `inField` tells, once for each such
 * press and until its click has been handled, that a close asked for now is a mistake.
 */
export function guardPresses(element: HTMLElement): { inField: () => boolean; off: Off } {
  let pressed = false
  const press = ({ target }: MouseEvent) => {
    pressed = isTextField(target) && element.contains(target as Node)
  }
  const release = () => setTimeout(() => (pressed = false))
  return {
    inField() {
      const answer = pressed
      pressed = false
      return answer
    },
    off: all(listen(document, 'mousedown', press, true), listen(document, 'mouseup', release, true)),
  }
}

/** Opens the drop when the mouse rests on the target, and closes it when it has left both. */
export function openOnHover(drop: Drop): Off {
  const { openDelay, closeDelay, hoverOpenDelay = openDelay, hoverCloseDelay = closeDelay } = drop.options
  let timer: ReturnType<typeof setTimeout> | undefined
  let pending: 'hoverin' | 'hoverout' | undefined

  const cancel = () => {
    clearTimeout(timer)
    pending = undefined
  }
  const start = (event: 'hoverin' | 'hoverout', delay: number) => {
    pending = event
    timer = setTimeout(() => {
      pending = undefined
      drop.trigger(event)
      if (event === 'hoverin') drop.open()
      else drop.close()
    }, delay)
  }
  const enter = ({ pointerType }: PointerEvent) => {
    if (pointerType === 'touch' || mode(drop) !== 'hover') return
    if (pending === 'hoverout') cancel()
    else if (!pending && !drop.isOpened()) start('hoverin', hoverOpenDelay ?? defaultHoverOpenDelay)
  }
  const leave = ({ pointerType, relatedTarget }: PointerEvent) => {
    if (pointerType === 'touch' || mode(drop) !== 'hover') return
    if (relatedTarget instanceof Node && liesAbove(relatedTarget, drop.layer)) return
    if (pending === 'hoverin') cancel()
    else if (!pending) start('hoverout', hoverCloseDelay ?? defaultHoverCloseDelay)
  }
  return all(
    cancel,
    ...[drop.target, drop.element!].flatMap((element) => [
      listen(element, 'pointerenter', enter),
      listen(element, 'pointerleave', leave),
    ]),
  )
}
