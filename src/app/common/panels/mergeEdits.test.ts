/*
 * Checks how a user's edits are laid over what was stored meanwhile, first with short strings for
 * items, then with whole records, and how new items find the ids that an earlier save gave them.
 */
import { expect, test } from 'vitest'
import { mergeEdits, recognizeSaved } from './mergeEdits'

// The letter is the item, the digit its version.
test.each([
  ['added meanwhile', 'a1 b1 n1', 'a1 b1 c1', 'a1 b1 n1 c1'],
  ['changed meanwhile', 'b1 a2', 'a1 b3', 'b3 a2'],
  ['removed meanwhile', 'a2 b1', 'a1', 'a2'],
  ['removed by the user', 'b1', 'a3 b1', 'b1'],
  ['changed or added by both', 'a2 b1 c2', 'a3 b1 c3', 'a2 b1 c2'],
])('an item that was %s', (_case, edited, stored, saved) => {
  // With b1 a2 edited and a1 b3 stored, b1 is untouched and gives way to b3, while a2 stays; the
  // order is that of the edited list.
  const versions = { original: ['a1', 'b1'], edited: edited.split(' '), stored: stored.split(' ') }
  expect(mergeEdits(versions, (a, b) => a[0] === b[0]).join(' ')).toBe(saved)
})

test('both have changed one item, its options and its lists: everything but the same stays', () => {
  const field = { id: 1, name: 'Size', description: '', options: { unit: 'm', steps: 1 }, tags: ['a'] }
  const edited = { ...field, name: 'Length', options: { unit: 'cm', steps: 1 }, tags: ['a', 'b'] }
  const theirs = {
    ...field,
    name: 'Width',
    description: 'Of a lamp',
    options: { unit: 'm', steps: 5 },
    tags: ['c'],
  }
  // The tag a is untouched but gone from the stored list, so it goes; b was added here, and c
  // comes last from the other side.
  const versions = { original: [field], edited: [edited], stored: [theirs] }
  expect(mergeEdits(versions, (a, b) => a.id === b.id)).toEqual([
    { ...edited, description: 'Of a lamp', options: { unit: 'cm', steps: 5 }, tags: ['b', 'c'] },
  ])
})

test('new items that an earlier try has saved keep their ids, and go if they were removed since', () => {
  const item = (name: string, type: string, id?: number) => ({ name, type, id })
  const [old, removed, theirs] = [item('a', 'text', 1), item('x', 'date', 4), item('y', 'text', 5)]
  const [same, twin, renamed] = [item('b', 'text'), item('b', 'text'), item('new', 'number')]
  const stored = [old, item('b', 'text', 2), item('old', 'number', 3), removed, theirs]
  const versions = { original: [old], edited: [old, same, twin, renamed], stored }
  // The first b takes id 2, so its twin stays new. The tried number item finds id 3, which goes to
  // the only number without an id. Nothing edited is a date, so id 4 counts as removed.
  const tried = [same, item('old', 'number'), item('once x', 'date', 4)]
  expect(recognizeSaved(versions, tried, (held, { name }) => held.name === name)).toEqual({
    original: [old, removed],
    edited: [old, { ...same, id: 2 }, twin, { ...renamed, id: 3 }],
  })
})
