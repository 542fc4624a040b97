/*
 * Checks on plain data, with no component mounted, where a dragged sub-card lands, what the form
 * of a log sends, and how logs add up by member. `category` builds new types on each call, so the
 * tests for logs share no objects.
 */
import { expect, it } from 'vitest'
import '@/app/attributes'
import '@/app/common'
import type { Attribute, CardLog, ProjectLogType, UserRef } from '@/services/records'
import { CardLogAttributeGroup } from './CardLogAttributeGroup'
import { logSums } from './logSums'
import { siblingPosition } from './siblingPosition'

/**
 * Field ids count up from that of the category: `category(10, 'number', 'text')` has the fields 10
 * and 11. `log` below relies on the first id being the same.
 */
const category = (id: number, ...types: Attribute['type'][]) =>
  ({
    id,
    name: `Category ${id}`,
    attributes: types.map((type, position) => ({ id: id + position, type, name: type, position })),
  }) as ProjectLogType

// In the third row, 9 is already higher than the 7 it has passed, so the card goes right behind
// it, to 7 + 1 = 8. In the first, 10 is lower than 12 and takes 12 itself.
it.each([
  ['down', [11, 12, 10, 13], 2, true, 12],
  ['up', [10, 13, 11, 12], 1, false, 11],
  ['down past a lower position', [3, 7, 9, 20], 2, true, 8],
  ['up to a place before the lowest', [10, 11], 0, false, 10],
  ['alone', [4], 0, true, 4],
])('places a sub-card that is dragged %s', (_, positions, index, movedDown, position) => {
  expect(siblingPosition(positions, index, movedDown)).toBe(position)
})

it('sends the values of a log, 0 and an untouched "No" too, with the fields as they were changed', async () => {
  const type = category(1, 'number', 'bool', 'text', 'text')
  const fields = new CardLogAttributeGroup({ id: 1 }, type)
  void fields.remove(4)
  void fields.create(null, 'number')
  void fields.create(null, 'text')
  // The new text field goes before it was ever sent and leaves no entry; field 4, which has an id,
  // leaves a `delete`.
  void fields.remove(fields[4])
  const added = await fields.move(fields[3], null, 1)

  expect(fields.entriesFor({ 1: 0, 3: '', [added.id]: 3 })).toEqual([
    { id: 1, value: 0, position: 0 },
    { name: added.name, type: 'number', value: 3, position: 1 },
    { id: 2, value: false, position: 2 },
    { id: 3, name: 'text', position: 3 },
    { id: 4, delete: true },
  ])
  expect(type).toEqual(category(1, 'number', 'bool', 'text', 'text'))
})

it('moves the fields of a log from where they show, in whatever order they came', () => {
  const [first, second, third] = category(1, 'number', 'bool', 'text').attributes
  const fields = new CardLogAttributeGroup({ id: 1 }, {
    attributes: [first, third, second],
  } as unknown as ProjectLogType)
  // By position, field 1 lands between 2 and 3; by the order of the array, it would land between 3
  // and 2.
  void fields.move(first, null, 1)
  expect(fields.map(({ id, position }) => [id, position])).toEqual([
    [2, 0],
    [1, 1],
    [3, 2],
  ])
})

it('sums up logs by member, and counts those of former members in the total', () => {
  const users = [1, 2, 3].map((id) => ({ id }) as UserRef)
  const log = (userId: number, type_id: number, value?: unknown) =>
    ({ user: { id: userId }, type_id, attributes: [{ id: type_id, value }] }) as CardLog
  // Member 1 has 2 + 4, member 2 has 3. User 9 is no member and counts only in the total, 6 + 3 +
  // 1 = 10. Member 3 has logged text alone and gets no row.
  const logs = [log(2, 10, 3), log(1, 10, 2), log(1, 10, 4), log(1, 10), log(9, 10, 1), log(3, 20, 'Called')]
  const { types, rows, totals } = logSums(logs, [category(10, 'number', 'text'), category(20, 'text')], users)
  expect(types.map(({ id, fields }) => [id, fields.length])).toEqual([[10, 1]])
  expect(rows.map(({ user, cells }) => `${user.id}: ${cells.join()}`)).toEqual(['1: 6', '2: 3'])
  expect(totals.join()).toBe('10')
})
