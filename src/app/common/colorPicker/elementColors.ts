import type { DirectiveBinding, ObjectDirective } from 'vue'
import { safeColor, textColor } from '../colors'
import { elementColorizer } from '../colors/elementColorizer'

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
    undo.set(
      element,
      color ? elementColorizer.apply(element, ...colorsFor(color), isDarkerOnHover) : () => {},
    )
  }
  return { mounted: apply, updated: apply }
}

/** Fills an element with a colour and keeps its text readable; `.hover` darkens it under the mouse. */
export const vCustomBgcolor = directive<'hover'>((color) => [color, undefined])
/** The text colour that reads on a colour. */
export const vCustomFgcolor = directive<never>((color) => [undefined, textColor(color)])
/** The text colour itself. @public */
export const vCustomColor = directive<never>((color) => [undefined, color])
