/*
 * Runs one set of groups through the merging and then through each mode, so that the statuses
 * shown and the ids to delete are checked against each other.
 */
import { expect, it } from 'vitest'
import type { CardGroup } from '@/services/records'
import { groupsToDelete, mergeGroups, statusOf } from './mergedGroups'

const top = 1
const rows: [title: string, board: number, cards?: number][] = [
  ['Done', 2],
  ['Done', top],
  ['To do', top],
  ['Empty', 2],
  ['Empty', 3],
  ['Busy', 2],
  ['Busy', 3, 4],
  ['Archived cards', 2],
]
/**
 * The id is the index of the row, so the expected ids count the rows from 0.
 */
const groups = rows.map(
  ([title, parent_id, nb_cards = 0], id) => ({ id, position: id, title, parent_id, nb_cards }) as CardGroup,
)
/**
 * Row 7 has a count of 0, so this set alone keeps it from being deleted as empty.
 */
const merged = mergeGroups(groups, top, new Set([7]))

it.each([
  ['deleteEmpty', 'merged untouched deleted merged added', [3, 4]],
  ['deleteAll', 'untouched untouched deleted deleted deleted', [0, 3, 4, 5, 6, 7]],
  ['', 'merged untouched merged merged added', []],
] as const)('the mode "%s" deletes what it shows as deleted', (mode, statuses, deleted) => {
  expect(merged.map((entry) => statusOf(entry, mode)).join(' ')).toBe(statuses)
  expect(groupsToDelete(merged, mode)).toEqual(deleted)
})
