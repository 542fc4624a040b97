import { computePosition, flip, offset, shift, type Placement } from '@floating-ui/dom'
import type { ObjectDirective } from 'vue'
import './tooltip.css'

interface Tooltip {
  text?: string
  placement?: Placement
  /** How long the mouse must rest on the element, in milliseconds. */
  delay?: number
}

const delay = 250
const held = new WeakMap<HTMLElement, { value: Tooltip; off: () => void }>()

const read = (value: string | Tooltip | null | undefined): Tooltip =>
  typeof value === 'string' ? { text: value } : (value ?? {})

function follow(element: HTMLElement, opensByTap: boolean): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  let shown: HTMLElement | undefined
  let isTouched = false

  function hide() {
    clearTimeout(timer)
    document.removeEventListener('pointerdown', hide, true)
    shown?.remove()
    shown = undefined
  }
  async function show() {
    hide()
    const { text, placement } = held.get(element)!.value
    if (!text) return
    const tooltip = (shown = document.createElement('div'))
    tooltip.className = 'tooltip'
    tooltip.textContent = text
    // The element has the same text as its name.
    tooltip.ariaHidden = 'true'
    document.body.append(tooltip)
    const middleware = [offset(8), flip(), shift({ padding: 8 })]
    const { x, y } = await computePosition(element, tooltip, { strategy: 'fixed', placement, middleware })
    Object.assign(tooltip.style, { left: `${x}px`, top: `${y}px` })
  }
  const enter = ({ pointerType }: PointerEvent) => {
    isTouched = pointerType !== 'mouse'
    if (!isTouched) timer = setTimeout(() => void show(), held.get(element)!.value.delay ?? delay)
  }
  const focus = () => {
    if (element.matches(':focus-visible')) void show()
  }
  const click = () => {
    if (!opensByTap || !isTouched) return hide()
    void show()
    // What can't have the focus doesn't lose it either.
    document.addEventListener('pointerdown', hide, true)
  }
  const listeners = { pointerenter: enter, pointerleave: hide, click, focus, blur: hide }
  for (const [name, listener] of Object.entries(listeners))
    element.addEventListener(name, listener as EventListener)
  return () => {
    hide()
    for (const [name, listener] of Object.entries(listeners))
      element.removeEventListener(name, listener as EventListener)
  }
}

/**
 * Tells the name of a button that shows only an icon, to whom points at it or reaches it with the keyboard. With `.tap`,
 * for what does nothing else, a finger opens it, too.
 */
export const vTooltip: ObjectDirective<HTMLElement, string | Tooltip | null | undefined, 'tap'> = {
  mounted(element, { value, modifiers }) {
    held.set(element, { value: read(value), off: follow(element, !!modifiers.tap) })
  },
  updated(element, { value }) {
    const tooltip = held.get(element)
    // What is drawn again and taken away in one go hears of it in the wrong order.
    if (tooltip) tooltip.value = read(value)
  },
  beforeUnmount(element) {
    held.get(element)?.off()
    held.delete(element)
  },
}
