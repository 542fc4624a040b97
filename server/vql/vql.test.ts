import { describe, expect, it } from 'vitest'
import { readFilter } from './filter'
import { readFormula } from './formula'
import { QueryError } from './reader'
import type { FieldValue, Subject } from './subject'
import { inZone } from './values'

const jane = { id: 1, username: 'jane', display_name: 'Jane Doe' }
const omar = { id: 2, username: 'omar', display_name: null }
/**
 * Months count from 0, so this is 7 March 2024, 15:00 local time: inside the poster's due dates of
 * 5 to 8 March, and more than an hour but less than two days after its updatedat.
 */
const asker = { me: jane, now: new Date(2024, 2, 7, 15) }

function card(title: string, fields: FieldValue[], more: Partial<Subject> = {}): Subject {
  return {
    source: {},
    title,
    fields,
    groups: [],
    builtin: () => undefined,
    mentioned: () => [],
    followedBy: () => false,
    roleOf: () => null,
    ...more,
  }
}

const poster = card(
  'Design the poster',
  [
    { name: 'Owner', type: 'members', value: [jane] },
    { name: 'Due date', type: 'date', value: { start: '2024-03-05', end: '2024-03-08' } },
    { name: 'Price', type: 'number', value: 5 },
    { name: 'Kind', type: 'choice', value: [['Print "A2"', 'Print "A2"']] },
    { name: 'Version', type: 'choice', value: [['1.10', '1.10']] },
    { name: 'Note', type: 'text', value: 'two words and more' },
    { name: 'Size', type: 'size', value: 'XL' },
    { name: 'Blocked by', type: 'relationships', value: [{ id: 42, title: 'Brief' }] },
  ],
  {
    groups: [{ title: 'To do later', context: 'Card status' }],
    // The keys have no spaces, yet the filters below write {created by} and {updated at}: names
    // must lose their spaces before they are asked for here. The state has three names, and "="
    // needs one of them to fit, while "!=" fails as soon as one does.
    builtin: (name) =>
      ({
        state: { name, type: 'choice', value: ['completed', 'done', 'finished'] },
        createdby: { name, type: 'members', value: [omar] },
        updatedat: { name, type: 'date', value: '2024-03-06 08:00:00' },
        type: { name, type: 'choice', value: 'Bug' },
        parent: { name, type: 'card', value: [12] },
      })[name],
    mentioned: () => [omar],
    followedBy: ({ id }) => id === jane.id,
    roleOf: ({ id }) => (id === jane.id ? 'Team lead' : null),
  },
)

/** Fits only filters that ask for nothing, or for something absent. */
const blank = card('Untitled', [])

describe('a filter', () => {
  // Conditions side by side must all hold. A range of dates equals each day within it, but is
  // compared by its end: 5 to 8 March is not "<today()" on the 7th, though it began before.
  it.each([
    ['design POSTER', true],
    ['poster missing', false],
    ['"the poster"', true],
    ['#{Card status}:{To do later}', true],
    ['#{todo later}', true],
    ['#Urgent', false],
    ['#{Card status}:* not #Urgent', true],
    ['@me', true],
    ['@{Jane Doe} in {Owner}', true],
    ['@{omar} in {Owner}', false],
    ['@@{team lead} in {$members}', true],
    ['{created by}=@me', false],
    ['{created by}=@omar', true],
    ['(@me or mentions?(@me))', true],
    ['mentions?(@me)', false],
    ['is_subscribed?()', true],
    ['{state}=completed state=done', true],
    ['state!=finished', false],
    ['{type}="Bug" parent=12', true],
    ['{Owner}!=empty {Missing}=empty', true],
    ['{Note}~="two words" {Note}~=more', true],
    ['{Kind}="Print \\"A2\\""', true],
    ['{Price}=5.0 {price}<=5 {Price}>4', true],
    ['{Price}<5', false],
    ['{Size}>M', true],
    ['{Version}="1.1"', false],
    ['{Done}=no', true],
    ['{Delivery}="No"', false],
    ['{Due date}=today() {Due date}=yesterday {Due date}="2024-03-05"', true],
    ['{Due date}<today()', false],
    ['{Due date}>today()', true],
    ['{Due date}>"2024-03-08"', false],
    ['{$date}>= today()', true],
    ['{$date}>="2024-03-09"', false],
    ['{updated at} > ago("2 days")', true],
    ['{updated at} > ago("1 hour")', false],
    ['42 in {Blocked by}', true],
    ['poster nothing or design', true],
    ['poster and nothing or missing', false],
    ['parent=12 AND (nothing OR design)', true],
  ])('%s', (text, expected) => {
    const test = readFilter(text, asker)
    expect(test(poster)).toBe(expected)
  })

  it.each([
    ['America/Los_Angeles', '2024-03-06'],
    ['Pacific/Auckland', '2024-03-07'],
  ])('in %s, a moment falls on the day that it is there, and a day stays itself', (zone, day) => {
    // The moment is read as UTC: 07:30 on the 7th is 23:30 on the 6th in Los Angeles and 20:30 on
    // the 7th in Auckland. A value without a time must not be shifted like that.
    const due = (value: string) => card('Call', [{ name: 'Due', type: 'date', value }])
    inZone(zone, () => {
      const isOnDay = readFilter(`{Due}="${day}"`, asker)
      expect([due('2024-03-07 07:30:00'), due(day)].every(isOnDay)).toBe(true)
    })
  })

  it('without conditions fits every card', () => {
    // The title "Untitled" doesn't contain "true", so the last two would fail if they were read as
    // words to look for.
    for (const text of ['', '  ', 'True', 'true']) expect(readFilter(text, asker)(blank)).toBe(true)
  })

  it.each([
    ['(design', 'A closing parenthesis is missing'],
    ['design)', 'Nothing can be made of “)”'],
    ['{Owner', 'A name begins with { and never ends'],
    ['{Owner}', 'Say what {Owner} should be, as in {Owner}=empty'],
    ['{Owner}=', 'Something is missing after Owner='],
    ['"design', 'A text begins with " and never ends'],
    ['design or', 'Something is missing at the end'],
    ['and design', 'Something is missing before “and”'],
    ['boom?(@me)', 'There is no function “boom?” to filter with'],
  ])('%s is refused with a reason', (text, reason) => {
    // An error as the argument has its whole message compared, where a string would be content
    // with a part of it.
    expect(() => readFilter(text, asker)).toThrow(new QueryError(reason))
  })
})

describe('a formula', () => {
  const cost = (value: number | null, state: string) =>
    card('Item', [{ name: 'Cost', type: 'number', value }], {
      builtin: (name) => (name === 'state' ? { name, type: 'choice', value: [state] } : undefined),
    })
  // The card without a cost is counted by count(), but left out of the average: 6 / 2 = 3, not 6 /
  // 3 = 2. Nor does it pull min() down to 0.
  const cards = [cost(4, 'done'), cost(2, 'waiting'), cost(null, 'waiting')]

  // In sums a missing field adds nothing, (5 + 0) / 2 = 2.5, but an average of nothing is null.
  // Plain floating point would give 14.399999999999999 for 12 * 1.2 and 0.30000000000000004 for
  // 0.2 + 0.1, so results have to be rounded to pass toBe.
  it.each([
    ['{Price} + 2 * 3', 11],
    ['({Price} + {Missing}) / 2', 2.5],
    ['{Due date}', '2024-03-08'],
    ['12 * 1.2', 14.4],
    ['sum({Cost} / 20)', 0.3],
    ['count()', 3],
    ['sum({Cost})', 6],
    ['avg({Cost})', 3],
    ['max({Cost}) - min({Cost})', 2],
    ['query(state!=done, count())', 2],
    ['query(state=done, sum({Cost})) + 1', 5],
    ['avg({Missing})', null],
  ])('%s', (text, result) => {
    expect(readFormula(text, asker)({ card: poster, cards })).toBe(result)
  })

  // Every plain object inherits a "constructor", so a careless lookup of functions by name would
  // find one.
  it.each(['', '{Price} +', 'sum()', '{Price} sum({Cost})', 'Price', 'query(state=done)', 'constructor()'])(
    '%s is refused',
    (text) => {
      expect(() => readFormula(text, asker)).toThrow(QueryError)
    },
  )
})
