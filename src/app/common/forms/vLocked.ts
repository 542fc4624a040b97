import type { ObjectDirective } from 'vue'
import { dropRest, hearAll } from '../layers/typing'
import { returnFocus } from '../layers/layers'

const lastFocused = new WeakMap<HTMLElement, HTMLElement>()

/** All but what is marked with `data-unlocked`, such as the button that gives up waiting. */
function lockable(element: HTMLElement): HTMLElement[] {
  if (element.matches('[data-unlocked]')) return []
  const children = [...element.children].filter((child) => child instanceof HTMLElement)
  return element.querySelector('[data-unlocked]') ? children.flatMap(lockable) : [element]
}

function lock(element: HTMLElement, isLocked: boolean): void {
  for (const part of lockable(element)) {
    part.inert = isLocked
    part.ariaBusy = String(isLocked)
  }
  const focused = isLocked && element.querySelector<HTMLElement>(':focus')
  if (!focused || !focused.closest('[inert]')) return
  // It may have had the focus from the first.
  lastFocused.set(element, focused)
  // Browsers take the focus away only with the next frame, and keys may be quicker.
  focused.blur()
  dropRest()
}

/** What is on its way to the server can't be changed: `v-locked="isSaving"`. If it comes back, the focus does, too. */
export const vLocked: ObjectDirective<HTMLElement, boolean | undefined> = {
  mounted(element, { value = false }) {
    element.addEventListener('focusin', ({ target }) => lastFocused.set(element, target as HTMLElement))
    lock(element, value)
  },
  updated(element, { value = false, oldValue = false }) {
    if (value === oldValue) return
    lock(element, value)
    if (value) return
    hearAll()
    const focused = lastFocused.get(element)
    if (focused) returnFocus(focused)
  },
}
