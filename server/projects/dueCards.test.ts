/*
 * Runs the scheduler for recurring cards against the test server with a faked clock. The helper
 * builds a project and a schedule through the API, then sets the date and starts the checks. The
 * tests move time forward and read the board's children to see what was created. Project and
 * schedule have to exist before the clock is faked, since checks count from the moment they start.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import type { Card, CardGroup, Project } from '../../src/services/records.ts'
import { db } from '../db.ts'
import { as, join } from '../testServer.ts'
import { createCardsWhenDue } from './dueCards.ts'

const hour = 3_600_000

/** "Report", with a card below it, recurs in "To do". The clock starts on a Friday, at the end of a short month. */
async function recurring(recurrence: string, recurring_time: string | null) {
  const ada = await as('ada')
  const post = async <Answer>(path: string, body: object) =>
    (await ada(path, { method: 'POST', body })).data as Answer
  const project = await post<Project>('/projects', { title: 'Trial' })
  const board = `/cards/${project.top_level_card_id}`
  const type = await post<{ id: number }>(`/projects/${project.id}/group-types`, {
    name: 'Step',
    scope: 'project',
  })
  const group = await post<CardGroup>(`${board}/groups`, { type_id: type.id, title: 'To do' })
  const card = await post<Card>(`${board}/children`, { title: 'Report' })
  const owner = { name: 'Owner', type: 'members' }
  await post(`/projects/${project.id}/attributes`, { attributes: [owner] })
  // Ben is no member, as if he had left.
  const value = db.users.where(({ username }) => ['ada', 'ben'].includes(username)).map(({ id }) => id)
  await post(`/cards/${card.id}/attributes/Owner`, { value })
  await post(`/cards/${card.id}/children`, { title: 'Figures' })
  const schedule = { card_id: card.id, group_id: [group.id], recurrence, recurring_time }
  await post(`/projects/${project.id}/recurring_cards`, schedule)
  const room = await join('ada', project.id)

  // Only the date and intervals are faked; other timers stay real, so requests to the server can
  // still finish.
  vi.useFakeTimers({
    now: new Date('2027-02-26T08:00:00Z'),
    toFake: ['Date', 'setInterval', 'clearInterval'],
  })
  // Started after the clock is faked, so that both its first time and its interval belong to the
  // fake clock.
  const stop = createCardsWhenDue()
  onTestFinished(() => {
    stop()
    vi.useRealTimers()
  })
  // Leaves out the original "Report", which is a child of the same board.
  const created = async () =>
    ((await (await as('ada'))(`${board}/children`)).data as Card[]).filter(({ id }) => id !== card.id)
  return { post, project, group, room, created }
}

// The clock runs from Friday 08:00 to Tuesday 08:00. Weekdays count from Monday as 0, so 4 is
// Friday and 6 Sunday. In the second row Friday's 07:30 has already passed, which leaves Monday;
// in the last, February has no 31st, so only 2 March remains.
it.for<[string, string | null, string[]]>([
  ['daily', null, ['02-27T00:00', '02-28T00:00', '03-01T00:00', '03-02T00:00']],
  ['weekly:0,4', '07:30:00', ['03-01T07:30']],
  ['weekly:4,weekly:6', '08:15:00', ['02-26T08:15', '02-28T08:15']],
  ['monthly:31,monthly:2', '06:00:00', ['03-02T06:00']],
])('creates the cards of "%s" at %s when they are due, each once', async ([recurrence, time, expected]) => {
  const { created } = await recurring(recurrence, time)
  vi.advanceTimersByTime(4 * 24 * hour)
  const times = (await created()).map(({ created_at }) =>
    new Date(created_at * 1000).toISOString().slice(5, 16),
  )
  expect(times).toEqual(expected)
})

it('makes a whole card in the chosen groups and tells the workspace, until that is archived', async () => {
  const { post, project, group, room, created } = await recurring('daily', '09:00:00')
  // Listening begins before time moves, or the message could be missed.
  const told = room.next('card_created')
  vi.advanceTimersByTime(2 * hour)
  const [card] = await created()
  // Ben was named in the original's "Owner" but is no member, so only Ada remains. The one child
  // is the copy of "Figures".
  expect(card).toMatchObject({
    title: 'Report',
    is_template: false,
    nb_children: 1,
    groups: [{ id: group.id }],
    attributes: [{ name: 'Owner', value: [{ username: 'ada' }] }],
  })
  expect(await told).toEqual([card.id])

  // It can still be changed when the group is gone.
  db.groups.delete(Number(group.id))
  // Sends back the schedule's stored groups after the group was deleted, and expects the answer to
  // list none instead of an error.
  const [{ id, recurrence, groups }] = db.recurringCards.where(({ project_id }) => project_id === project.id)
  const body = { recurrence, recurring_time: '09:30:00', group_id: groups }
  const saved = await (
    await as('ada')
  )(`/projects/${project.id}/recurring_cards/${id}`, { method: 'PUT', body })
  expect(saved.data).toMatchObject({ recurring_time: '09:30:00', groups: [] })

  await post(`/projects/${project.id}/archive`, {})
  // A full day passes the new time of 09:30 once more, so the count would be two if archiving did
  // not stop the schedule.
  vi.advanceTimersByTime(24 * hour)
  expect(await created()).toHaveLength(1)
})
