/*
 * Checks the sums of log fields by type and the grouping of log entries by author.
 */
import { expect, it } from 'vitest'
import '@/app/cardModules'
import { getSum } from '@/app/attributes/sums'
import type { Attribute, CardLog } from '@/services/records'
import { byAuthor } from './logTotals'

it.each([
  ['number', [0.1, null, 0.2], '0.3'],
  ['time', ['01:30:00', '', '23:45:00'], '25:15:00'],
  ['text', ['1', '2'], ''],
])('sums a field of the type "%s"', (type, values, sum) => {
  // The field with id 2 must not be counted, nor may an entry without fields matter. Times add up
  // past a day: 1:30 and 23:45 give 25:15.
  const logs = values.map((value) => ({
    attributes: [
      { id: 2, value: 5 },
      { id: 1, value },
    ],
  }))
  expect(getSum([...logs, { attributes: [] }] as CardLog[], { id: 1, type } as Attribute)).toBe(sum)
})

it('gathers the entries of each author, in the order of their first ones', () => {
  const logs = [9, 3, 9].map((author, id) => ({ id, user: { id: author } }) as CardLog)
  expect(byAuthor(logs).map((own) => own.map(({ id }) => id))).toEqual([[0, 2], [1]])
})
