import type { ObjectDirective } from 'vue'

const hadFocus = new WeakSet<HTMLElement>()

/** Who works a field or a row of buttons with the keyboard stays in it when the element with the focus goes away. */
export const vKeepFocus: ObjectDirective<HTMLElement> = {
  beforeUpdate(element) {
    if (element.querySelector(':focus-visible')) hadFocus.add(element)
  },
  updated(element) {
    if (!hadFocus.delete(element) || document.activeElement !== document.body) return
    element.querySelector<HTMLElement>(':is(button, input):enabled')?.focus()
  },
}
