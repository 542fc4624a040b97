import { services } from '@/app/registry'
import type { FieldPlace } from '../../fieldComponents'
import { isEmptyValue } from '../../values'
import type { WidgetOptions } from '../../widgetOptions'

/** A text, a number, or the label and the address of a link. */
export type InputValue = string | number | (string | number)[]

export const inputOptions = ({ attribute }: FieldPlace): WidgetOptions =>
  services.attributeTypes.get(attribute.type)?.widgetOptions ?? {}

export const readTyped = ({ readText }: WidgetOptions, text: string): string | undefined =>
  readText && text.trim() ? readText(text) : text

/** The value as it is typed. */
export const textOf = ({ writeText = String }: WidgetOptions, value?: InputValue | null): string =>
  [value ?? ''].flat().map(writeText).join(' ')

/** The value as it is read; nothing for a blank one. */
export function labelOf(
  { writeText = String }: WidgetOptions,
  value?: InputValue | null,
): string | undefined {
  const [first] = [value ?? ''].flat()
  return isEmptyValue(first) ? undefined : writeText(first)
}

/** Under this name a refused text waits for its card to be opened again. */
export function unsavedName({ obj, attribute }: FieldPlace): string | undefined {
  const { id } = obj as { id?: number | string }
  return id && attribute.id ? `field-${id}-${attribute.id}` : undefined
}
