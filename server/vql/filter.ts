/*
 * Compiles filter text into a single function that says whether a card fits. The readers call each
 * other from loosest to tightest: readTerms, readJoined for "or", readJoined for "and", then
 * readTerm, which comes back to readTerms for parentheses. They share one Reader, whose position
 * moves on with each piece taken, so the order in which alternatives are tried decides the
 * meaning. Mistakes in the text throw while reading; the returned tests only look at cards.
 */
import { QueryError, Reader } from './reader'
import { type Asker, type FieldValue, type Person, plainName, type Subject } from './subject'
import {
  cardsIn,
  compare,
  isEmpty,
  type Operand,
  type Operator,
  peopleIn,
  readMoment,
  toMoment,
} from './values'

export type Test = (card: Subject) => boolean

/** Reads a filter. Empty text fits every card; text that makes no sense is a `QueryError`. */
export function readFilter(text: string, asker: Asker): Test {
  const reader = new Reader(text)
  const test = readTerms(reader, asker)
  if (!reader.done) throw new QueryError(`Nothing can be made of “${reader.rest()}”`)
  return test
}

/**
 * The two-character signs come first, or "<=" would be taken as "<" and leave "=" behind. The
 * patterns are sticky because Reader matches exactly at its position.
 */
const OPERATOR = /!=|~=|<=|>=|=|<|>/y
/**
 * The lookahead wants a blank, a parenthesis or the end next, so "android" stays an ordinary word.
 */
const AND = /and(?![^\s(])/iy
const OR = /or(?![^\s(])/iy
const NOT = /not(?![^\s(#@{])/iy
/**
 * Counts only before a brace, so a plain "in" is still searched for in titles.
 */
const IN_FIELD = /in(?=\s*\{)/iy

/** Terms side by side: all must hold. This binds more loosely than "or". */
export function readTerms(reader: Reader, asker: Asker): Test {
  // "a or b c" gives two tests, (a or b) and c. A closing parenthesis, or a comma while
  // reader.commas is set, ends the list and is left for the caller to take. With no terms at all,
  // every card fits.
  const tests: Test[] = []
  while (!reader.done && !reader.sees(reader.commas ? /[),]/y : /\)/y)) {
    tests.push(readJoined(reader, OR, () => readJoined(reader, AND, () => readTerm(reader, asker))))
  }
  return (card) => tests.every((test) => test(card))
}

function readJoined(reader: Reader, joint: RegExp, readOne: () => Test): Test {
  const tests = [readOne()]
  while (reader.take(joint)) tests.push(readOne())
  if (tests.length === 1) return tests[0]
  // The joint is recognised by identity, so "or" has to be passed as the OR constant itself.
  return joint === OR
    ? (card) => tests.some((test) => test(card))
    : (card) => tests.every((test) => test(card))
}

function readTerm(reader: Reader, asker: Asker): Test {
  if (reader.done) throw new QueryError('Something is missing at the end')
  if (reader.take(NOT)) {
    // Negates one term only: "not a and b" means (not a) and b.
    const test = readTerm(reader, asker)
    return (card) => !test(card)
  }
  if (reader.take(/\(/y)) {
    const test = readTerms(reader, asker)
    reader.close()
    return test
  }
  if (reader.take(/#/y)) return readTag(reader)

  const person = readPerson(reader, asker)
  if (person) {
    // Without "in {field}" the person is sought in all fields of type members.
    const field = reader.take(IN_FIELD) ? reader.name()! : '$members'
    return (card) =>
      fieldsNamed(card, field).some((value) => peopleIn(value).some((who) => person(who, card)))
  }

  const phrase = reader.literal()
  if (phrase !== null) return titleHas(phrase)
  const name = reader.name()
  if (name !== null) {
    if (!reader.sees(OPERATOR)) throw new QueryError(`Say what {${name}} should be, as in {${name}}=empty`)
    return readComparison(reader, asker, name)
  }

  const word = reader.word()
  if (!word || /^(and|or)$/i.test(word)) {
    throw new QueryError(`Something is missing before “${word ?? reader.rest()}”`)
  }
  if (reader.takeHere(/\(/y)) return readCondition(reader, asker, word)
  // "42 in {Related}" asks whether that field links to card 42; without "in", the digits are
  // looked for in the title.
  if (/^\d+$/.test(word) && reader.take(IN_FIELD)) {
    const field = reader.name()!
    return (card) => fieldsNamed(card, field).some((value) => cardsIn(value).includes(Number(word)))
  }
  if (reader.sees(OPERATOR)) return readComparison(reader, asker, word)
  return /^true$/i.test(word) ? () => true : titleHas(word)
}

function titleHas(words: string): Test {
  const wanted = words.toLowerCase()
  return (card) => card.title.toLowerCase().includes(wanted)
}

/** `#{Context}:{Group}`, `#{Context}:*` or `#{Group}`; plain words need no braces. */
function readTag(reader: Reader): Test {
  const part = () => reader.name() ?? reader.takeHere(/[^\s(){}:]+/y)?.[0]
  const first = part()
  if (!first) throw new QueryError('The name of a group is missing after #')
  if (!reader.takeHere(/:/y)) {
    const group = plainName(first)
    return (card) => card.groups.some(({ title }) => plainName(title) === group)
  }
  const second = part()
  if (!second) throw new QueryError(`The name of a group is missing after #${first}:`)
  const context = plainName(first)
  // Null stands for "*", which accepts any group of the context.
  const group = second === '*' ? null : plainName(second)
  return (card) =>
    card.groups.some(
      (held) => plainName(held.context) === context && (group === null || plainName(held.title) === group),
    )
}

type PersonTest = (who: Person, card: Subject) => boolean

/** `@me`, `@{user}` or, for everybody in a role, `@@{role}`. */
function readPerson(reader: Reader, asker: Asker): PersonTest | null {
  const sign = reader.take(/@@?/y)?.[0]
  if (!sign) return null
  const name = reader.name() ?? reader.takeHere(/[^\s(){},]+/y)?.[0]
  if (!name) throw new QueryError(`A name is missing after ${sign}`)
  const wanted = plainName(name)
  if (sign === '@@') return (who, card) => plainName(card.roleOf(who) ?? '') === wanted
  if (wanted === 'me') return (who) => who.id === asker.me?.id
  return (who) => plainName(who.username) === wanted || plainName(who.display_name ?? '') === wanted
}

/**
 * The opening parenthesis is already taken; this reads an optional person and the closing one
 * before it looks at the name.
 */
function readCondition(reader: Reader, asker: Asker, name: string): Test {
  const person = readPerson(reader, asker)
  reader.close()
  if (name === 'mentions?') {
    if (!person) throw new QueryError('Say who is mentioned, as in mentions?(@me)')
    return (card) => card.mentioned().some((who) => person(who, card))
  }
  if (name === 'is_subscribed?') return (card) => !!asker.me && card.followedBy(asker.me)
  throw new QueryError(`There is no function “${name}” to filter with`)
}

/** A built-in field, the fields of that name, or with "$" all fields of that type. */
function fieldsNamed(card: Subject, name: string): readonly FieldValue[] {
  // A built-in field hides custom fields of the same name. The result can hold several fields or
  // none, and callers handle both.
  const wanted = plainName(name)
  if (wanted.startsWith('$')) return card.fields.filter(({ type }) => type === wanted.slice(1))
  const builtin = card.builtin(wanted)
  return builtin ? [builtin] : card.fields.filter((field) => plainName(field.name) === wanted)
}

/** Of several fields with one name one that fits is enough; only if none has a value is the name empty. */
function readComparison(reader: Reader, asker: Asker, name: string): Test {
  const operator = reader.take(OPERATOR)![0]
  // "!=" is worked out as "=" and the overall result turned round. With two Cost fields of 3 and
  // 5, {Cost}!=3 is false, because one of them equals 3; turning each comparison round would make
  // it true.
  const negated = operator === '!='
  const same = negated || operator === '='

  if (same && reader.take(/empty(?![^\s),])/iy)) {
    // every() holds for an empty list, so a card without the field counts as empty.
    return (card) => fieldsNamed(card, name).every(isEmpty) !== negated
  }
  const person = readPerson(reader, asker)
  if (person) {
    return (card) =>
      fieldsNamed(card, name).some((value) => peopleIn(value).some((who) => person(who, card))) !== negated
  }
  const operand = readOperand(reader, asker)
  if (!operand) throw new QueryError(`Something is missing after ${name}${operator}`)
  // Stands in for a field that the card lacks, so that {Done}=no fits it as it fits an untouched
  // switch.
  const absent = [{ name, type: 'text', value: null }]
  return (card) => {
    const values = fieldsNamed(card, name)
    const fits = (value: FieldValue) => compare(value, negated ? '=' : (operator as Operator), operand)
    return (values.length ? values : absent).some(fits) !== negated
  }
}

const DAY = 24 * 60 * 60 * 1000
const UNITS: Record<string, number> = {
  minute: DAY / 1440,
  hour: DAY / 24,
  day: DAY,
  week: 7 * DAY,
  month: 30 * DAY,
  year: 365 * DAY,
}

function readOperand(reader: Reader, { now }: Asker): Operand | null {
  const literal = reader.literal()
  if (literal !== null) return { text: literal, quoted: true, moment: readMoment(literal) }
  const text = reader.word()
  if (!text) return null
  const called = reader.takeHere(/\(/y)
  const word = text.toLowerCase()

  if (called && word === 'ago') {
    // "2 days" gives 2 and "day", the plural s being left out, so the moment lies 172,800,000 ms
    // before now. Text that does not match finds no unit and is refused before age is used.
    const age = /^\s*(\d+)\s*([a-z]+?)s?\s*$/i.exec(reader.literal() ?? '')
    const unit = UNITS[age?.[2]?.toLowerCase() ?? '']
    if (!unit) throw new QueryError('Say how long ago, as in ago("2 days")')
    reader.close()
    return { text, moment: toMoment(new Date(now.getTime() - Number(age![1]) * unit)), exact: true }
  }
  // Positions 0, 1 and 2 become offsets of -1, 0 and 1 day below. The words work with or without
  // parentheses.
  const days = ['yesterday', 'today', 'tomorrow'].indexOf(word)
  if (called && days < 0) throw new QueryError(`There is no function “${text}” to compare with`)
  if (called) reader.close()
  if (days < 0) return { text, moment: readMoment(text) }
  // A copy, because setDate changes its object and now is shared by the whole query.
  const date = new Date(now)
  date.setDate(date.getDate() + days - 1)
  return { text, moment: toMoment(date) }
}
