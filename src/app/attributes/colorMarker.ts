import { textColor } from '@/app/common/colors'

/** Splits "Urgent [#ff0000]" into its text, its colour and the colour that reads best on it. */
export function extractColorFromText(
  value: string | null | undefined,
): [text: string, color: string, textColor: string] | undefined {
  const [, text, color] = /^(.*)\[(#[a-z\d]{6})\]$/is.exec(value ?? '') ?? []
  return color ? [text.trim(), color, textColor(color)] : undefined
}
