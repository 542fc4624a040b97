/*
 * Turns a card colour into a class name and into the CSS rule that sets its shades as custom
 * properties. The name is built from the normalised hex value, so '#FF0000' and '#ff0000' share
 * one class.
 */
import { TinyColor } from '@ctrl/tinycolor'
import { darken, darkenColor, getReadableTransparentColor as veil, mostReadable } from '@/app/common/colors'
import type { Theme } from '@/app/common/colors/stylesheetService'

/** The class for what stands for a card of this colour. */
export const cardModelThemeName = (color: string): string =>
  `card-model-theme-${new TinyColor(color).toHex()}`

/** The shades of one card colour; `cardModelTheme.css` says where each is used. */
export function cardModelTheme({ wrappercls, color, textColor }: Theme): string {
  // Used twice below: as a shade, and as the ground on which white or black must be readable.
  const dark = darkenColor(color, 20)
  const shades = {
    '--card': color,
    '--card-text': textColor,
    '--card-border': veil(color, 0.1, 0.05),
    '--card-edit': veil(color, 0.1, 0.2),
    '--card-soft': veil(color, 0.75),
    '--card-strong': veil(color, 0.85),
    '--card-shade-5': darken(color, 5),
    '--card-shade-10': darken(color, 10),
    '--card-shade-15': darken(color, 15),
    '--card-shade-30': darken(color, 30),
    '--card-shade-40': darken(color, 40),
    '--card-dark-10': darkenColor(color, 10),
    '--card-dark-20': dark,
    '--card-on-dark-20': mostReadable(dark, ['#ffffff', '#000000']),
  }
  // For '#ff0000' the first entry becomes `--card: #ff0000;`, and the rule applies to the class in
  // `wrappercls`.
  const lines = Object.entries(shades).map(([name, shade]) => `${name}: ${shade};`)
  return `.${wrappercls} { ${lines.join(' ')} }`
}
