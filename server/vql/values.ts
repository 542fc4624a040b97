import { AsyncLocalStorage } from 'node:async_hooks'
import { sizes } from '../../src/services/records.ts'
import type { FieldValue, Person } from './subject'

/** A moment, with the local calendar day on which it falls. */
export interface Moment {
  day: string
  time: number
}

export type Operator = '=' | '~=' | '<' | '<=' | '>' | '>='

/** What a field is compared with; `moment` is set when it reads as a date. */
export interface Operand {
  text: string
  /** Stood between quotes, and so is no word of the language. */
  quoted?: boolean
  moment: Moment | null
  /** Compare to the second rather than by calendar days. */
  exact?: boolean
}

/** Writes the day on which a moment falls for whoever asks. */
const readersDay = new AsyncLocalStorage<Intl.DateTimeFormat>()

/** Moments fall on the days of that time zone while `answer` runs. Without a zone that is known, days are the server's. */
export function inZone<Answer>(timeZone: string | null, answer: () => Answer): Answer {
  if (!timeZone) return answer()
  let day: Intl.DateTimeFormat
  try {
    // Swedes write 2027-02-01.
    day = new Intl.DateTimeFormat('sv', { timeZone, dateStyle: 'short' })
  } catch {
    return answer()
  }
  return readersDay.run(day, answer)
}

export function toMoment(date: Date): Moment {
  const two = (n: number) => String(n).padStart(2, '0')
  const day = () => `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`
  return { day: readersDay.getStore()?.format(date) ?? day(), time: date.getTime() }
}

/** A date-only text is a local calendar day; a text with a time is UTC. */
export function readMoment(text: unknown): Moment | null {
  if (typeof text !== 'string') return null
  const match = /^(\d{4}-\d\d-\d\d)(?:[T ](\d\d:\d\d(?::\d\d(?:\.\d+)?)?)Z?)?$/.exec(text)
  if (!match) return null
  const date = new Date(match[2] ? `${match[1]}T${match[2]}Z` : `${match[1]}T00:00:00`)
  // The 30th of February would be a day in March.
  const isDay = !Number.isNaN(date.getTime()) && new Date(match[1]).toISOString().startsWith(match[1])
  if (!isDay) return null
  return match[2] ? toMoment(date) : { day: match[1], time: date.getTime() }
}

function spanOf({ type, value }: FieldValue) {
  if (type !== 'date' && type !== 'formula') return null
  const range =
    value && typeof value === 'object' ? (value as { start?: unknown; end?: unknown }) : { end: value }
  const end = readMoment(range.end)
  return end && { start: readMoment(range.start) ?? end, end }
}

export function isEmpty({ type, value }: FieldValue) {
  if (type === 'likes') return !(value as { total?: number } | null)?.total
  return value === null || value === undefined || value === '' || (Array.isArray(value) && !value.length)
}

/** The people that a value names, whatever its field type. */
export function peopleIn({ value }: FieldValue): Person[] {
  const items: unknown[] = Array.isArray(value) ? value : [value]
  return items.filter((item): item is Person => !!item && typeof item === 'object' && 'username' in item)
}

/** The ids of the cards to which a value links. */
export function cardsIn({ type, value }: FieldValue): number[] {
  if (!Array.isArray(value)) return []
  if (type === 'card') return [value[0] as number]
  return type === 'relationships' ? value.map((card: { id: number }) => card.id) : []
}

/** Every text under which a value can be found. */
export function textsOf(field: FieldValue): string[] {
  if (field.type === 'likes') return [String((field.value as { points?: number } | null)?.points ?? 0)]
  if (field.type === 'bool') return [field.value ? 'yes' : 'no']
  const span = spanOf(field)
  return span ? [span.end.day] : textsIn(field.value)
}

function textsIn(value: unknown): string[] {
  if (Array.isArray(value)) return value.flatMap(textsIn)
  if (value && typeof value === 'object') {
    const { username, display_name, name, title, data } = value as Record<string, unknown>
    return [username, display_name, name, title, data].flatMap(textsIn)
  }
  return typeof value === 'string' || typeof value === 'number' ? [`${value}`].filter(Boolean) : []
}

/** Whether a field value stands in that relation to what the query names. */
export function compare(field: FieldValue, operator: Operator, operand: Operand): boolean {
  const span = spanOf(field)
  if (span && operand.moment) return compareSpan(span, operator, operand.moment, operand.exact)

  const wanted = operand.text.toLowerCase()
  const texts = textsOf(field).map((text) => text.toLowerCase())
  if (operator === '~=') return texts.some((text) => text.includes(wanted))
  if (operator === '=') {
    // A switch that nobody has touched is off.
    if (wanted === 'no' && !operand.quoted && isEmpty(field)) return true
    return texts.includes(wanted) || field.value === Number(wanted || NaN)
  }
  const rank =
    field.type === 'size' ? (text: string) => sizes.findIndex((size) => size.toLowerCase() === text) : Number
  return texts.some((text) => inOrder(rank(text), operator, rank(wanted)))
}

/** A range is before or after a day by its end, which is when it is due, and on every day that it touches. */
function compareSpan(span: { start: Moment; end: Moment }, operator: Operator, other: Moment, exact = false) {
  const key = exact ? 'time' : 'day'
  if (operator === '<') return span.end[key] < other[key]
  if (operator === '>') return span.end[key] > other[key]
  const begun = span.start[key] <= other[key]
  const unfinished = span.end[key] >= other[key]
  if (operator === '<=') return begun
  return operator === '>=' ? unfinished : begun && unfinished
}

function inOrder(a: number, operator: Operator, b: number) {
  if (operator === '<') return a < b
  if (operator === '<=') return a <= b
  return operator === '>' ? a > b : a >= b
}

/** A duration such as "2:30" or "0:10:30" counts as its hours; any other value stays as it is. */
export function inHours<Value>(value: Value): Value | number {
  if (typeof value !== 'string' || !/^\d+(:[0-5]\d){1,2}$/.test(value)) return value
  return value.split(':').reduce((hours, part, index) => hours + Number(part) / 60 ** index, 0)
}
