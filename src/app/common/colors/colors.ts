import { isReadable as readable, mostReadable as pick, TinyColor } from '@ctrl/tinycolor'

const black = '#000000'
const white = '#ffffff'

const written = (color: TinyColor): string =>
  color.getAlpha() < 1 ? color.toRgbString() : color.toHexString()

/** A colour in its normal form, fit for a style; nothing for a text that is no colour. */
export function safeColor(color: string | null | undefined): string | undefined {
  const read = new TinyColor(color ?? '')
  return read.isValid ? written(read) : undefined
}

/** The one of `colors` that reads best on `color`. */
export const mostReadable = (color: string, colors: string[]): string => written(pick(color, colors)!)

/** Whether black reads better on the colour than white. @public */
export const isBackgroundLight = (color: string): boolean => mostReadable(color, [black, white]) === black
export const isBackgroundDark = (color: string): boolean => !isBackgroundLight(color)
export const isReadable = (color: string, background: string): boolean => readable(color, background)

/** The colour of text on `color`: whichever of the light and the dark one reads better. */
export function textColor(color?: string | null, light = white, dark = black, fallback = dark): string {
  const background = safeColor(color)
  return background ? mostReadable(background, [light, dark]) : fallback
}

// Amounts are points of lightness, brightness or saturation, from 0 to 100.
export const darkenColor = (color: string, amount: number) => written(new TinyColor(color).darken(amount))
/** @public */
export const lightenColor = (color: string, amount: number) => written(new TinyColor(color).lighten(amount))
/** @public */
export const brighten = (color: string, amount: number) => written(new TinyColor(color).brighten(amount))
export const mix = (color: string, other: string, percent: number) =>
  written(new TinyColor(color).mix(other, percent))
/** @public */
export const desaturate = (color: string, amount: number) => written(new TinyColor(color).desaturate(amount))

/** Away from the colour of its text: darker on a light colour, lighter on a dark one. */
export const darken = (color: string, amount: number) =>
  isBackgroundDark(color) ? lightenColor(color, amount) : darkenColor(color, amount)

export const lighten = (color: string, amount: number) =>
  isBackgroundDark(color) ? darkenColor(color, amount) : lightenColor(color, amount)

/** @public */
export const setAlpha = (color: string, alpha: number) => new TinyColor(color).setAlpha(alpha).toRgbString()
export const getBrightness = (color: string): number => new TinyColor(color).getBrightness()
/** @public */
export const isLight = (color: string): boolean => new TinyColor(color).isLight()
/** @public */
export const isDark = (color: string): boolean => new TinyColor(color).isDark()
/** @public */
export const monochromatic = (color: string): string[] =>
  new TinyColor(color).monochromatic().map((shade) => shade.toHexString())

/** A veil over the colour that its text reads through: white on a dark colour, black on a light one. */
export const getReadableTransparentColor = (color: string, alpha: number, darkAlpha = alpha) =>
  isBackgroundDark(color) ? setAlpha(white, alpha) : setAlpha(black, darkAlpha)

/** A veil that strengthens the colour: black on a dark colour, white on a light one. @public */
export const getSameTransparentColor = (color: string, alpha: number, darkAlpha = alpha) =>
  isBackgroundDark(color) ? setAlpha(black, darkAlpha) : setAlpha(white, alpha)

export function slightlyDifferentColor(color?: string | null, alpha = 0.1): string | null {
  const background = safeColor(color)
  return background ? getReadableTransparentColor(background, alpha) : null
}
