import { readLocal, writeLocal } from '../browser/localValue'
import { TinyColor } from '@ctrl/tinycolor'
import { safeColor } from '../colors'

/** What colour pickers offer when their host names no colours. */
export const colorPickerPaletteColors = [
  '#e33c3b',
  '#FED766',
  '#68D89B',
  '#009FB7',
  '#8367C7',
  '#272932',
  '#E6E6EA',
  '#F4F4F8',
]

type Color = string | null | undefined

/** Colours are the same whatever their letter case; no colour is the same as no colour. */
export const sameColor = (one: Color, other: Color): boolean =>
  (one ?? '').toLowerCase() === (other ?? '').toLowerCase()

/** A colour in any notation as pickers report it: in hex, and opaque unless asked. Nothing for what is no colour. */
export function hexColor(text: string, withAlpha = false): string | undefined {
  const color = new TinyColor(text)
  if (!color.isValid) return
  if (withAlpha && color.getAlpha() < 1) return color.toHex8String()
  return color.getAlpha() > 0 ? color.toHexString() : undefined
}

const storageKey = 'morvane.colorpicker'
const remembered = 16

/** The colours that this user chose last, newest first. */
export const recentColors = (): string[] =>
  readLocal<unknown[]>(storageKey, []).flatMap((color) => safeColor(String(color)) ?? [])

export function rememberColor(color: string): void {
  const others = recentColors().filter((other) => !sameColor(other, color))
  writeLocal(storageKey, [color, ...others].slice(0, remembered))
}
