import type { FieldTypeName } from '../../src/services/records.ts'
import { plainNumber } from '../../src/app/common/text/plainNumber.ts'
import { badRequest } from '../refusal.ts'

type Reader = (text: string) => string

const shortDate = /\b(\d\d?)([./])(\d\d?)\2(\d{4})\b/g

/** 13/2/2027 tells that the day comes first in its column. Where nothing tells, a date with slashes is refused. */
function dateReader(column: readonly string[]): Reader {
  const slashed = column.flatMap((text) => [...text.matchAll(shortDate)]).filter(([, , mark]) => mark === '/')
  const [isDayFirst, isMonthFirst] = [1, 3].map((place) => slashed.some((date) => Number(date[place]) > 12))
  const read = (text: string, first: string, mark: string, second: string, year: string) => {
    if (mark === '/' && isDayFirst === isMonthFirst && first !== second)
      throw badRequest(`“${text}” may be two dates. Write it like 2027-01-31`)
    const [day, month] = mark === '/' && isMonthFirst ? [second, first] : [first, second]
    return [year, month.padStart(2, '0'), day.padStart(2, '0')].join('-')
  }
  // Excel counts days.
  const dayOf = (count: string) => new Date((Number(count) - 25_569) * 86_400_000).toISOString().slice(0, 10)
  return (text) => text.replace(/^\d{5}$/, dayOf).replace(shortDate, read)
}

/** By decimal mark, with a mark between thousands or none. */
const numbers = {
  '.': /^([-+]?(?:\d+|\d{1,3}(?:[,'’\s]\d{3})+))(?:\.(\d+))?$/,
  ',': /^([-+]?(?:\d+|\d{1,3}(?:[.'’\s]\d{3})+))(?:,(\d+))?$/,
}
type Mark = keyof typeof numbers

/** That of 12,5 and 1,234.50 and 1.234.567. With 1,234 alone, it is anybody's guess. */
function decimalMark(text: string): Mark | undefined {
  const marks = (text.match(/[.,]/g) ?? []) as Mark[]
  const [first, last] = [marks.at(0), marks.at(-1)]
  if (first !== last) return last
  if (marks.length > 1) return first === '.' ? ',' : '.'
  return /^[-+]?[1-9]\d{0,2}[.,]\d{3}$/.test(text) ? undefined : first
}

/** A number that neither itself nor its column explains is refused. */
function numberReader(column: readonly string[]): Reader {
  const written = column.map(plainNumber)
  const found = (['.', ','] as const).filter((mark) =>
    written.some((text) => decimalMark(text) === mark && numbers[mark].test(text)),
  )
  const usual = found.length === 1 ? found[0] : undefined
  return (cell) => {
    const text = plainNumber(cell)
    const mark = decimalMark(text) ?? usual ?? (text.includes(',') ? undefined : '.')
    const plain = (_text: string, whole: string, decimals = '0') =>
      `${whole.replace(/[^-\d]/g, '')}.${decimals}`
    return mark ? text.replace(numbers[mark], plain) : text
  }
}

/** Sheets hold numbers and dates as people write them in their country. What this answers is written as everywhere. */
export function readerFor(type: FieldTypeName, column: readonly string[]): Reader {
  if (type === 'date') return dateReader(column)
  return type === 'number' ? numberReader(column) : (text) => text
}
