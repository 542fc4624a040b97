import type { DirectiveBinding, ObjectDirective } from 'vue'
import { darkenColor, safeColor, textColor } from '../colors'

/** Colours an element. The answer puts its own colours back. */
function colorize(
  element: HTMLElement,
  background?: string,
  text?: string,
  isDarkerOnHover?: boolean,
): () => void {
  const { backgroundColor, color } = element.style
  const paint = () => (element.style.backgroundColor = background ?? backgroundColor)
  const darken = () => (element.style.backgroundColor = darkenColor(background!, 10))
  paint()
  element.style.color = text ?? color
  if (isDarkerOnHover && background) {
    element.addEventListener('pointerenter', darken)
    element.addEventListener('pointerleave', paint)
  }
  return () => {
    element.removeEventListener('pointerenter', darken)
    element.removeEventListener('pointerleave', paint)
    Object.assign(element.style, { backgroundColor, color })
  }
}

type Color = string | null | undefined
type Colors = [background?: string, text?: string]

const undo = new WeakMap<HTMLElement, () => void>()

function directive<Modifier extends string>(
  colorsFor: (color: string) => Colors,
): ObjectDirective<HTMLElement, Color, Modifier> {
  const apply = (element: HTMLElement, binding: DirectiveBinding<Color, Modifier>) => {
    if (binding.value === binding.oldValue && undo.has(element)) return
    undo.get(element)?.()
    const color = safeColor(binding.value)
    const isDarkerOnHover = 'hover' in binding.modifiers
    undo.set(element, color ? colorize(element, ...colorsFor(color), isDarkerOnHover) : () => {})
  }
  return { mounted: apply, updated: apply }
}

/** Fills an element with a colour and keeps its text readable; `.hover` darkens it under the mouse. */
export const vBgcolor = directive<'hover'>((color) => [color, textColor(color)])
/** The text colour that reads on a colour. */
export const vFgcolor = directive<never>((color) => [undefined, textColor(color)])
/** The text colour itself. */
export const vColor = directive<never>((color) => [undefined, color])
