import type { ObjectDirective } from 'vue'

const delay = 200
const timers = new WeakMap<HTMLElement, ReturnType<typeof setTimeout>>()

function focusSoon(element: HTMLElement, select?: boolean): void {
  // An opening dialog gives this the focus at once, and then what has been typed meanwhile.
  element.autofocus = true
  if (select && element instanceof HTMLInputElement) element.setSelectionRange(0, element.value.length)
  clearTimeout(timers.get(element))
  timers.set(
    element,
    setTimeout(() => element.focus(), delay),
  )
}

/**
 * Focuses an element when it shows, `v-auto-focus`, and whenever a flag turns true, `v-auto-focus="isOpen"`; with
 * `.select`, its text is selected. Outside of dialogs it waits until everything has taken its place.
 */
export const vAutoFocus: ObjectDirective<HTMLElement, boolean | undefined, 'select'> = {
  mounted(element, { value = true, modifiers }) {
    if (value) focusSoon(element, modifiers.select)
  },
  updated(element, { value, oldValue, modifiers }) {
    if (value && !oldValue) focusSoon(element, modifiers.select)
  },
  unmounted: (element) => clearTimeout(timers.get(element)),
}
