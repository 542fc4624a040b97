import { reachable } from '@/app/common/layers/focus'

const value = '.attribute-widget > :not(.field-head)'
const stops = `:is(${value}, ${value} *)${reachable}:not(.input-color), .attribute-grid-add`

/**
 * For Tab in a list of fields. Who types on after it means the next value, not a button on the way to it: a blank would
 * press "Clear". Those can be reached backwards.
 */
export function goToNextValue(event: KeyboardEvent): void {
  const text = event.target as Element
  if (!text.matches(':is(.inline-text, .attribute-type-input-form, .field-value):not(.field-head *)')) return
  const widget = text.closest('.attribute-widget')!
  const { parentElement } = event.currentTarget as Element
  const next = [...parentElement!.querySelectorAll<HTMLElement>(stops)].find(
    (stop) => text.compareDocumentPosition(stop) & Node.DOCUMENT_POSITION_FOLLOWING && !widget.contains(stop),
  )
  // The browser goes on from the last button of this value.
  if (!next) return [...widget.querySelectorAll<HTMLElement>(reachable)].at(-1)?.focus()
  event.preventDefault()
  next.focus()
  // As a browser does it after Tab.
  if (next instanceof HTMLInputElement) next.select()
  else if (next.matches('.is-typed')) next.click()
}
