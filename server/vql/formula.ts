/*
 * Compiles formula text into a function that computes a number, a text or null from a Scope.
 * readSum handles the signs by precedence and readValue the single values, going back to readSum
 * inside parentheses and calls. Field names read the scope's card, while aggregates run over its
 * cards and give their inner formula one card at a time. Syntax errors are thrown while reading,
 * but a division by zero or a text that is no number shows only when computing.
 */
import { readTerms } from './filter'
import { QueryError, Reader } from './reader'
import { type Asker, plainName, type Subject } from './subject'
import { inHours, isEmpty, textsOf, toMoment } from './values'

export type Result = number | string | null

/** The card for which a formula is computed, if any, and the cards over which it adds up. */
export interface Scope {
  /**
   * With null here, a field name outside an aggregate yields null.
   */
  card: Subject | null
  cards: readonly Subject[]
}

export type Formula = (scope: Scope) => Result

/** Reads a formula such as `{A} + {B}`, `sum({Cost})` or `query(state!=done, count())`. */
export function readFormula(text: string, asker: Asker): Formula {
  const reader = new Reader(text)
  if (reader.done) throw new QueryError('The formula is empty')
  const formula = readSum(reader, asker)
  if (!reader.done) throw new QueryError(`Nothing can be made of “${reader.rest()}”`)
  return formula
}

function readSum(reader: Reader, asker: Asker): Formula {
  return readChain(reader, /[+-]/y, () => readChain(reader, /[*/]/y, () => readValue(reader, asker)))
}

/**
 * Works from the left, so 8 - 3 - 2 is (8 - 3) - 2 = 3.
 */
function readChain(reader: Reader, signs: RegExp, readOne: () => Formula): Formula {
  let formula = readOne()
  for (let sign; (sign = reader.take(signs)?.[0]);) {
    // Each round needs its own constants: formula is reassigned next, and a closure that read it
    // directly would call itself without end.
    const [left, right, operation] = [formula, readOne(), sign]
    formula = (scope) => withoutNoise(calculate(left(scope), operation, right(scope)))
  }
  return formula
}

function calculate(a: Result, sign: string, b: Result): Result {
  // Nothing with nothing stays nothing, whereas nothing + 3 is 3 and nothing * 3 is nothing.
  if (a === null && b === null) return null
  if (sign === '+' && (typeof a === 'string' || typeof b === 'string')) return `${a ?? ''}${b ?? ''}`
  const [left, right] = [toNumber(a), toNumber(b)]
  if (sign === '+') return left + right
  if (sign === '-') return left - right
  // Nothing counts as 0 in a sum, but a product of nothing is nothing.
  if (a === null || b === null) return null
  if (sign === '*') return left * right
  if (right === 0) throw new QueryError('Division by zero')
  return left / right
}

/** 12 * 1.2 is 14.399999999999999 to a computer. */
const withoutNoise = (result: Result): Result =>
  typeof result === 'number' ? Number(result.toPrecision(15)) : result

function toNumber(value: Result) {
  const number = Number(value ?? 0)
  if (Number.isNaN(number)) throw new QueryError(`“${value}” is not a number`)
  return number
}

function readValue(reader: Reader, asker: Asker): Formula {
  if (reader.done) throw new QueryError('Something is missing at the end')
  // A minus belongs to the number only where a value is due; in "5-3" readChain has already taken
  // it as the sign.
  const number = reader.take(/-?\d+(?:\.\d+)?/y)?.[0]
  if (number) return () => Number(number)
  const literal = reader.literal()
  if (literal !== null) return () => literal
  const name = reader.name()
  if (name !== null) return ({ card }) => card && valueOf(card, name)
  if (reader.take(/\(/y)) {
    const formula = readSum(reader, asker)
    reader.close()
    return formula
  }
  const call = reader.take(/([a-z_]+\??)\s*\(/iy)?.[1]?.toLowerCase()
  if (!call) throw new QueryError(`“${reader.rest()}” is no value: names stand between braces, as in {Cost}`)
  const formula = readCall(reader, asker, call)
  reader.close()
  return formula
}

function valueOf(card: Subject, name: string): Result {
  const wanted = plainName(name)
  const field = card.builtin(wanted) ?? card.fields.find((value) => plainName(value.name) === wanted)
  if (!field || isEmpty(field)) return null
  if (typeof field.value === 'number') return field.value
  if (field.type === 'date') {
    // A range counts by its end, and the T makes a date with a time look like what now() returns.
    const end = typeof field.value === 'string' ? field.value : (field.value as { end: string }).end
    return end.replace(' ', 'T')
  }
  return textsOf(field).join(', ')
}

/**
 * avg, min and max need at least one value; readCall does not call them with an empty list.
 */
const AGGREGATES: Record<string, (values: (string | number)[]) => Result> = {
  sum: (values) => values.reduce<number>((total, value) => total + toNumber(value), 0),
  avg: (values) => values.reduce<number>((total, value) => total + toNumber(value), 0) / values.length,
  min: (values) => values.reduce((least, value) => (value < least ? value : least)),
  max: (values) => values.reduce((most, value) => (value > most ? value : most)),
}

function readCall(reader: Reader, asker: Asker, name: string): Formula {
  if (name === 'count') return ({ cards }) => cards.length
  if (name === 'today') return () => toMoment(asker.now).day
  if (name === 'now') return () => asker.now.toISOString().slice(0, 19)

  if (name === 'query') {
    const within = reader.commas
    // Lets the filter's words end at the comma, so that query(state!=done, count()) compares with
    // "done" and not "done,".
    reader.commas = true
    const test = readTerms(reader, asker)
    reader.commas = within
    if (!reader.take(/,/y))
      throw new QueryError('query needs a filter and a formula, as in query(state=done, count())')
    const formula = readSum(reader, asker)
    // Narrows only the cards; the card itself stays, so field names still read it.
    return ({ card, cards }) => formula({ card, cards: cards.filter(test) })
  }

  // The own-property check keeps inherited names such as "constructor" from passing as functions.
  const aggregate = Object.hasOwn(AGGREGATES, name) && AGGREGATES[name]
  if (!aggregate) throw new QueryError(`There is no function “${name}”`)
  if (reader.sees(/\)/y)) throw new QueryError(`Say what ${name} is about, as in ${name}({Cost})`)
  const formula = readSum(reader, asker)
  return ({ cards }) => {
    // Keyed by source, so a card and its mirror count once: a Cost of 5 shown on both adds 5, not
    // 10.
    const sources = new Map(cards.map((card) => [card.source, card]))
    const values = Array.from(sources.values(), (card) => formula({ card, cards: [card] })).filter(
      (value) => value !== null,
    )
    // Durations become hours first, "2:30" counting as 2.5. Cards without a value were left out,
    // so the average of 4, nothing and 8 is 6; with no values at all, sum gives 0 and the others
    // null.
    return values.length || name === 'sum' ? withoutNoise(aggregate(values.map(inHours))) : null
  }
}
