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
  expect(same.request.mapping).toEqual(previous)
  expect(targets(shorter)).toEqual([{ type: 'title' }, field('b')])
})

test('a reference is the key while it is mapped, and spares the title when nothing is created', () => {
  const mapping = mappingOf(['title', 'card ref', ''])
  mapping.rows[0].choice = undefined
  mapping.settleKey()
  expect(mapping.updateField).toBe(2)
  expect(mapping.errors).toEqual([
    expect.stringContaining('map to the title'),
    'Missing name for a new field',
  ])
  mapping.updateOnly = true
  expect(mapping.errors).toEqual(['Missing name for a new field'])
  mapping.rows[1].choice = choices.find(({ type }) => type === 'comment')
  mapping.settleKey()
  expect(mapping.updateField).toBeNull()
})
