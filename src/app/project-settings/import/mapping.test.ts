/*
 * Checks how Mapping finds targets for labels, takes over an earlier mapping, settles the key and
 * reports errors. The helpers number the fields from 1 and share one list of choices: those for a
 * new workspace, plus a card reference and a number field 'Budget'. The tests change rows directly
 * and call settleKey themselves where the key matters, as Mapping does not watch its rows.
 */
import { expect, test } from 'vitest'
import { mappingChoices, type MappingChoice } from './choices'
import { Mapping } from './mapping'

const choice = (type: MappingChoice['type'], name: string, attr_type?: string): MappingChoice => ({
  type,
  name,
  attr_type,
  section: '',
  display_name: name,
})
const choices = [...mappingChoices(), choice('ref', 'Card ref'), choice('attribute', 'Budget', 'number')]
const mappingOf = (labels: string[], isIntoExisting = true) =>
  new Mapping(
    labels.map((label, index) => [index + 1, label]),
    choices,
    isIntoExisting,
  )
const targets = (mapping: Mapping) => Object.values(mapping.request.mapping)
const field = (name: string, attr_type = 'text') => ({ type: 'attribute', name, attr_type })

// In an existing workspace 'budget' finds 'Budget' despite its case. Otherwise each label starts
// as a new field, and the first row becomes the title, as no field has the id 0.
test.each([
  [true, [field('Budget', 'number'), { type: 'title' }, field('Other')]],
  [false, [{ type: 'title' }, field('title'), field('Other')]],
])('labels find their targets only in a workspace that exists (%s)', (isIntoExisting, expected) => {
  expect(targets(mappingOf(['budget', 'title', 'Other'], isIntoExisting))).toEqual(expected)
})

test('the previous mapping makes anew what is gone, and is for as many fields only', () => {
  const previous = {
    1: { type: 'ignore' },
    2: { type: 'attribute', name: 'Gone', attr_type: 'date' },
    3: { type: 'context', name: 'Stage' },
  } as const
  const [same, shorter] = [mappingOf(['a', 'b', 'c']), mappingOf(['a', 'b'])]
  same.apply(previous)
  shorter.apply(previous)
  // 'Gone' and 'Stage' are not among the choices and become a new field and a new context. The
  // request still equals the previous one, as new and existing targets are written alike.
  expect(same.request.mapping).toEqual(previous)
  expect(targets(shorter)).toEqual([{ type: 'title' }, field('b')])
})

test('a reference spares the title when nothing is created', () => {
  const mapping = mappingOf(['title', 'card ref', ''])
  mapping.rows[0].choice = undefined
  // Makes the card reference, row 2, the key; the title is still missing, as new cards could be
  // created.
  mapping.settleKey()
  expect(mapping.errors).toEqual([
    expect.stringContaining('map to the title'),
    'Missing name for a new field',
  ])
  mapping.updateOnly = true
  expect(mapping.errors).toEqual(['Missing name for a new field'])
})

test('only what becomes a reference becomes the key, unless the user wants no updates', () => {
  const mapping = mappingOf(['title', 'card ref', 'colour'])
  const [, ref, colour] = mapping.rows
  const [asRef, asComment] = ['ref', 'comment'].map((type) => choices.find((one) => one.type === type))
  const keyAfter = (change: () => unknown) => {
    change()
    mapping.settleKey()
    return mapping.request.update_field
  }
  expect(keyAfter(() => {})).toBe(ref.id)
  // Row 2 can no longer be the key and no reference is left, so the key becomes undefined, which
  // the request gives as null.
  expect(keyAfter(() => (ref.choice = asComment))).toBeNull()
  expect(keyAfter(() => (colour.choice = asRef))).toBe(colour.id)
  // Null, unlike undefined, is a decision: settleKey leaves it alone, even when another row
  // becomes a reference below.
  expect(keyAfter(() => (mapping.updateField = null))).toBeNull()
  expect(keyAfter(() => (colour.newType = 'number'))).toBeNull()
  expect(keyAfter(() => (ref.choice = asRef))).toBeNull()
})

test('two columns never fill one field or context unseen', () => {
  const mapping = mappingOf(['title', 'Amount', 'amount', 'Budget', 'Amount'])
  // The first 'Amount' counts as taken, and both later ones are reported. Their messages differ in
  // case, so the set keeps the two.
  expect(mapping.errors).toEqual([
    '“amount” would be filled twice. Change one of the two.',
    expect.any(String),
  ])
  mapping.rows[2].newName = 'Rest'
  mapping.rows[4].choice = undefined
  expect(mapping.errors).toEqual([])
  // A new field also collides with an existing one, and the message names the later of the two.
  mapping.rows[1].newName = 'budget'
  expect(mapping.errors).toEqual([expect.stringContaining('“Budget”')])
})
