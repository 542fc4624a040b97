/*
 * Checks how queries are written and rewritten: escaping of names and words, days turned into
 * dates and back, filter scopes, the variables offered to editors, and renamed fields, contexts,
 * groups and types. Most tests pair a query with the exact text expected, including lookalikes in
 * quotes or braces that must stay untouched.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import type { FilterScope, Project } from '@/services/records'
import { session } from '@/store/session'
import { customSerializer } from './customSerializer'
import { inReadersDays, inWords } from './readersDays'
import { escapeName, escapeText, nameMatch, unescapeName } from './notation'
import { renamed, type Renaming } from './renamed'
import { escapeWords, VqlUtils } from './vql'

it('lets no name or word change a query', () => {
  // Inner braces are dropped, so a name cannot close its own braces early and add a condition.
  expect(escapeName('Due date} or {x')).toBe('{Due date or x}')
  expect([unescapeName('{Due date}'), unescapeName('Due')]).toEqual(['Due date', 'Due'])
  expect(escapeText('a "b" \\')).toBe('"a \\"b\\" \\\\"')
  expect([escapeWords('Größe'), escapeWords('two words'), escapeWords('a"')]).toEqual([
    'Größe',
    '"two words"',
    '"a\\""',
  ])
  // Spaces, braces and letter case are ignored, but the rest must be equal: a shared beginning is
  // not enough.
  expect([nameMatch('Due\tDate}', 'duedate'), nameMatch('Card', 'Cards')]).toEqual([true, false])
})

it.each([
  ['{Due date}<today() state!=done', '{Due date}<"2024-03-07" state!=done'],
  ['{$date}>= today()', '{$date}>= "2024-03-07"'],
  ['(due=tomorrow or {Due}!=yesterday)', '(due="2024-03-08" or {Due}!="2024-03-06")'],
  ['query({Due}=today(), count())', 'query({Due}="2024-03-07", count())'],
  ['{Due} - today()', ''],
  ['"a=today()" {b=today()}="c" {Title}~=tomorrow {When}=tomorrows today', ''],
  ['{created at}=today()', ''],
])('asks for the days of the reader: %s', (query, expected) => {
  // Months count from 0, so this is 7 March 2024, half an hour before local midnight: `tomorrow`
  // must become "2024-03-08" by the local calendar. The clock stays faked for the way back, as
  // `inWords` works out the same three dates again.
  vi.useFakeTimers({ now: new Date(2024, 2, 7, 23, 30) })
  onTestFinished(() => void vi.useRealTimers())
  expect(inReadersDays(query)).toBe(expected || query)
  expect(inWords(inReadersDays(query))).toBe(query)
})

it('writes filter scopes', () => {
  const write = (scopes: FilterScope[] | string | null) => customSerializer.filterScopesToString(scopes)
  expect(
    write([
      ['projects', 12, 14],
      ['user', 3],
    ]),
  ).toBe('projects:12,14 user:3')
  // An empty list joins to an empty text, which is turned into null; text and null are returned as
  // given.
  expect([write([]), write('user:3'), write(null)]).toEqual([null, 'user:3', null])
})

it('offers the fields of a workspace before those of every card', async () => {
  const get = vi.fn(() =>
    Promise.resolve({
      data: [
        { name: 'title', type: 'text' },
        { name: 'ref', type: 'int' },
      ],
    }),
  )
  // The separator is decorative and drops out. The two fields named "Size" share one map key, so
  // the later one's type, number, wins.
  const fields = [
    { id: 1, name: 'Size', type: 'text' },
    { id: 2, name: 'Line', type: 'separator' },
    { id: 3, name: 'Éclat', type: 'date' },
    { id: 4, name: 'Size', type: 'number' },
  ]
  const models = { scopedByEnabled: () => ({ getAttributesFromModels: () => ({ toArray: () => fields }) }) }
  const utils = new VqlUtils({
    attributeTypes: {
      get: (type: string) => ({ name: type as never, title: type, decorative: type === 'separator' }),
    },
    cardModelStore: models as never,
    vql_autocompleteService: { list_vql_special_card_attrs: () => ({ get }) } as never,
  })

  expect(await utils.getAutocompleteVariables({ id: 1 } as Project)).toEqual([
    { name: 'Éclat', type: 'date' },
    { name: 'Size', type: 'number' },
    { name: 'ref', type: 'int' },
    { name: 'title', type: 'text' },
  ])
  // Without a project only the server's variables are returned, now from memory. Ending the
  // session clears them, so the call after it asks again.
  await utils.getAutocompleteVariables()
  expect(get).toHaveBeenCalledOnce()
  await session.end()
  await utils.getAutocompleteVariables()
  expect(get).toHaveBeenCalledTimes(2)
})

// Only what stands as a name changes. In the second row the bare `cost` has no comparison after it
// and counts as a typed word, whereas `Cost>=5` is a field; the quoted text and the person
// `@{Cost}` stay too. A group written with its context follows only if that context matches, so
// "In review" under "Team" is kept.
it.each([
  ['{Cost} * 1.2 + sum({cost})', '{Budget} * 1.2 + sum({Budget})'],
  ['cost Cost>=5 "Cost" @{Cost} in {Cost}', 'cost {Budget}>=5 "Cost" @{Cost} in {Budget}'],
  ['query(#{Status}:{In review}, count())', 'query(#{Stage}:{Under review}, count())'],
  ['not #{inreview} #{Team}:{In review}', 'not #{Under review} #{Team}:{In review}'],
  ['type="Lamp" {Kind}="Lamp" {Type}!=Chair', 'type="Desk \\"lamp\\"" {Kind}="Lamp" {Type}!=Chair'],
  ['{title}="Cost" and {Cost}>5', '{title}="Cost" and {Budget}>5'],
])('%s asks for the same after things got other names', (query, expected) => {
  // "Title" is also a built-in name, so its renaming must have no effect. The group's `of` gives
  // the former context name, "Status", because the query still uses it while all renamings are
  // applied in one pass.
  const renamings: Renaming[] = [
    { kind: 'field', from: 'Cost', to: 'Budget' },
    { kind: 'field', from: 'Title', to: 'Heading' },
    { kind: 'context', from: 'Status', to: 'Stage' },
    { kind: 'group', from: 'In review', to: 'Under review', of: 'Status' },
    { kind: 'type', from: 'Lamp', to: 'Desk "lamp"' },
  ]
  expect(renamed(query, renamings)).toBe(expected)
})
