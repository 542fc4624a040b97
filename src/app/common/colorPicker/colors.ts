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

const storageKey = 'morvane.colorpicker'
const remembered = 16

/** The colours that this user chose last, newest first. */
export function recentColors(): string[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(storageKey) ?? '[]')
    return Array.isArray(stored) ? stored.flatMap((color) => safeColor(String(color)) ?? []) : []
  } catch {
    return []
  }
}

export function rememberColor(color: string): void {
  const others = recentColors().filter((other) => !sameColor(other, color))
  try {
    localStorage.setItem(storageKey, JSON.stringify([color, ...others].slice(0, remembered)))
  } catch {
    // Without room in the storage there is one reminder less.
  }
}
