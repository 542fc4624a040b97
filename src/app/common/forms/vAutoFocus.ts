import type { ObjectDirective } from 'vue'

const delay = 200
const timers = new WeakMap<HTMLElement, ReturnType<typeof setTimeout>>()

function focusSoon(element: HTMLElement, select?: boolean): void {
  clearTimeout(timers.get(element))
  const focus = () => {
    element.focus()
    if (select && 'select' in element) (element as HTMLInputElement).select()
  }
  timers.set(element, setTimeout(focus, delay))
}

/**
 * Focuses an element when it shows, `v-auto-focus`, and whenever a flag turns true, `v-auto-focus="isOpen"`; with
 * `.select`, its text is selected. It waits until drops and dialogs have taken their place.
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
