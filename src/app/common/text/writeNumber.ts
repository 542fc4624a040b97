import { translation } from '../translation'

export type DecimalMark = '.' | ','

const marks = new Map<string | undefined, DecimalMark>()

/** That of a language, or else of the browser. */
export function decimalMark(language?: string): DecimalMark {
  let mark = marks.get(language)
  if (!mark)
    marks.set(language, (mark = new Intl.NumberFormat(language).format(0.5).includes(',') ? ',' : '.'))
  return mark
}

/** A number as it is stored, or its text, in the user's language: "12,5". `readNumber` reads it again. */
export const writeNumber = (number: number | string): string =>
  String(number).replace('.', () => decimalMark(translation.languageTag))

/** For what may be a number: all else stays as it is. */
export const written = <T>(value: T): T | string => (typeof value === 'number' ? writeNumber(value) : value)

/** "40%", or "40 %" where the language sets it off. */
export const writePercent = (percent: number): string =>
  new Intl.NumberFormat(translation.languageTag, { style: 'percent' }).format(percent / 100)
