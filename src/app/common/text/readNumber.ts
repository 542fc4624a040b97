import { _, translation } from '../translation'
import { plainNumber } from './plainNumber'
import { decimalMark, type DecimalMark } from './writeNumber'

/** The decimal marks of those who may have written a number: of the application's language and of the browser's. */
const marksInUse = (): DecimalMark[] => [translation.languageTag, undefined].map(decimalMark)

function readWith(mark: DecimalMark, text: string): number | undefined {
  const group = `[${mark === '.' ? ',' : '.'}'’ ]`
  const pattern = new RegExp(
    `^[-+]?(\\d+|[1-9]\\d{0,2}(${group}\\d{3})+)?(\\${mark}\\d*)?(e[-+]?\\d+)?$`,
    'i',
  )
  const number = parseFloat(text.replace(new RegExp(group, 'g'), '').replace(mark, '.'))
  return pattern.test(text) && isFinite(number) ? number : undefined
}

/**
 * Reads 12.5, 12,50, −5 and 1.250,00 €. Nothing comes of what is no number, nor of 1.250 where the application writes
 * decimals with another mark than the browser: it may mean a thousand times as much.
 */
export function readNumber(text: string, marks = marksInUse()): number | undefined {
  const plain = plainNumber(text)
  const [withPoint, withComma] = [readWith('.', plain), readWith(',', plain)]
  if (withPoint === undefined || withComma === undefined || withPoint === withComma)
    return withPoint ?? withComma
  const [mark, ...others] = new Set(marks)
  // Whoever reads 1,125 in the application has chosen its language. English may have come by itself.
  if (mark === ',' && plain.includes(mark)) return withComma
  return others.length ? undefined : mark === '.' ? withPoint : withComma
}

export const unreadable = (text: string): string =>
  _('“{text}” is not clearly a number. Please write it like 1250 or 12.5.', { text })

/** A browser's own number fields store what is left of a text once they have dropped what they do not know. */
export const inputAttrs = ({ inputType: type = 'text' }: { inputType?: string }) =>
  // The decimal keyboard of an iPhone has no minus.
  type === 'number'
    ? { type: 'text', inputmode: navigator.userAgent.includes('iPhone') ? undefined : ('decimal' as const) }
    : { type }
