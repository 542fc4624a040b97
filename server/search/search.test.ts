/*
 * Checks over HTTP which projects a search scope reaches and which group names come back, using
 * the sample data.
 */
import { expect, test } from 'vitest'
import type { Card } from '../../src/services/records.ts'
import { db } from '../db.ts'
import { as } from '../testServer.ts'

test("the scope of a user spans all of their own lists, and nobody else's", async () => {
  const ada = await as('ada')
  const [{ id }] = db.users.where(({ username }) => username === 'ada')
  const found = async (user: number) =>
    ((await ada(`/search?filters=couriers&filter_scopes=user:${user}`)).data as Card[]).map(
      ({ title }) => title,
    )
  expect(await found(id)).toContain('Compare three couriers')
  // The id after ada's belongs to somebody other than the sender, so the "user" scope matches no
  // project.
  expect(await found(id + 1)).toEqual([])
})

test('values that are groups of a hidden context can be grouped by', async () => {
  // Priority's groups are found although lists of contexts leave them out.
  const groups = await (await as('ada'))('/search/group-by-groups?group_by=Priority&filter_scopes=project:1')
  expect(groups.data).toEqual(['High', 'Normal', 'Can wait'])
})
