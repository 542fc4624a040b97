import type { FieldTypeName } from '../../src/services/records.ts'
import { plainNumber } from '../../src/app/common/text/plainNumber.ts'
import { utcText } from '../db.ts'
import type { DecimalMark } from '../files/readTable.ts'
import { badRequest } from '../refusal.ts'
import { readMoment } from '../vql/values.ts'

export type Reader = (text: string) => string

const shortDate = /\b(\d\d?)([./])(\d\d?)\2(\d{4}|\d\d)\b/g
const timeOfDay = /\b(\d\d?):(\d\d(?::\d\d)?)(?: ?([AP])M)?\b/gi

/** 13/2/2027 tells that the day comes first in its column. Where nothing tells, a date with slashes is refused. */
function dateReader(column: readonly string[]): Reader {
  const slashed = column.flatMap((text) => [...text.matchAll(shortDate)]).filter(([, , mark]) => mark === '/')
  const [isDayFirst, isMonthFirst] = [1, 3].map((place) => slashed.some((date) => Number(date[place]) > 12))
  const readDay = (_text: string, first: string, mark: string, second: string, year: string) => {
    const isClear = mark === '.' || Number(first) > 12 || Number(second) > 12 || first === second
    if (!isClear && isDayFirst === isMonthFirst)
      throw badRequest('It may be two dates. Write it like 2027-01-31')
    const [day, month] = Number(second) > 12 || (!isClear && isMonthFirst) ? [second, first] : [first, second]
    const century = year.length > 2 ? '' : Number(year) < 50 ? '20' : '19'
    return [century + year, month.padStart(2, '0'), day.padStart(2, '0')].join('-')
  }
  const readTime = (_text: string, hour: string, rest: string, half?: string) => {
    const hours = half ? (Number(hour) % 12) + (half.toUpperCase() === 'P' ? 12 : 0) : hour
    return `${String(hours).padStart(2, '0')}:${rest}`
  }
  // Excel counts days.
  const dayOf = (count: string) => new Date((Number(count) - 25_569) * 86_400_000).toISOString().slice(0, 10)
  return (text) =>
    text
      .replace(/^\d{5}$/, dayOf)
      .replace(shortDate, readDay)
      .replace(timeOfDay, readTime)
      .replace(localTime, storedTime)
}

/** People write the time of where they are, and dates keep that of Greenwich. Whoever names a zone means it. */
const localTime = /\b\d{4}-\d\d-\d\d[ T][\d:.]+(?= |$)/g
const storedTime = (text: string) => (readMoment(text) ? utcText(Date.parse(text) / 1000) : text)

/** By decimal mark, with a mark between thousands or none. */
const numbers = {
  '.': /^([-+]?(?:\d+|\d{1,3}(?:[,'’\s]\d{3})+))(?:\.(\d+))?$/,
  ',': /^([-+]?(?:\d+|\d{1,3}(?:[.'’\s]\d{3})+))(?:,(\d+))?$/,
}

/** That of 12,5 and 1,234.50 and 1.234.567. With 1,234 alone, it is anybody's guess. */
function decimalMark(text: string): DecimalMark | undefined {
  const marks = (text.match(/[.,]/g) ?? []) as DecimalMark[]
  const [first, last] = [marks.at(0), marks.at(-1)]
  if (first !== last) return last
  if (marks.length > 1) return first === '.' ? ',' : '.'
  return /^[-+]?[1-9]\d{0,2}[.,]\d{3}$/.test(text) ? undefined : first
}

const currencies = `\\p{Sc}|${Intl.supportedValuesOf('currency').join('|')}`
const currency = new RegExp(`(?<=^[-+−–]?)(?:${currencies})\\s*|(?:${currencies})$`, 'u')
const percent = /\s*%$/

const plain = (cell: string) => plainNumber(cell.replace(percent, '').replace(currency, ''))

/** A number that neither itself, its column nor its file explains is refused. */
function numberReader(column: readonly string[], ofFile?: DecimalMark): Reader {
  const written = column.map(plain)
  const found = (['.', ','] as const).filter((mark) =>
    written.some((text) => decimalMark(text) === mark && numbers[mark].test(text)),
  )
  // Between commas, too, amounts may stand as in Europe: there, each is judged by itself.
  const usual = found.length > 1 ? undefined : (found.at(0) ?? (ofFile === ',' ? ofFile : undefined))
  /** No price has three decimals, except in dollars and pounds between commas. */
  const guess = (cell: string) => {
    if (currency.test(cell)) return cell.includes(',') || (ofFile === '.' && /[$£]/.test(cell)) ? '.' : ','
    return cell.includes(',') ? ofFile : '.'
  }
  return (cell) => {
    const text = plain(cell)
    const mark = decimalMark(text) ?? usual ?? guess(cell)
    const [, whole, decimals = ''] = (mark && numbers[mark].exec(text)) ?? []
    if (!whole) return cell
    const digits = `${whole.replace(/[^-\d]/g, '')}.${decimals}`
    return String(Number(percent.test(cell) ? `${digits}e-2` : digits))
  }
}

/** Sheets hold numbers and dates as people write them in their country. What this answers is written as everywhere. */
export function readerFor(type: FieldTypeName, column: readonly string[], ofFile?: DecimalMark): Reader {
  if (type === 'date') return dateReader(column)
  return type === 'number' ? numberReader(column, ofFile) : (text) => text
}
