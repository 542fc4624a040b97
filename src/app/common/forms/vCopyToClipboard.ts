import type { ObjectDirective } from 'vue'
import { copyText } from '../sharing/copyText'

const texts = new WeakMap<HTMLElement, string>()

/** Copies a text when the element is clicked: `<button v-copy-to-clipboard="address">`. */
export const vCopyToClipboard: ObjectDirective<HTMLElement, string> = {
  created(element, { value }) {
    texts.set(element, value)
    element.addEventListener('click', () => void copyText(texts.get(element)!))
  },
  beforeUpdate: (element, { value }) => void texts.set(element, value),
}
