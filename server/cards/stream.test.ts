/*
 * Sends requests to a test server and checks what a project's activities and an export of hours
 * tell afterwards. Each test starts with a new project of ada's, held with `send` in variables
 * that `beforeEach` fills, so the journal can be compared as a whole.
 */
import { beforeEach, expect, it } from 'vitest'
import type { Activity, Project } from '../../src/services/records.ts'
import { as, exportAs } from '../testServer.ts'

let send: <Answer = { id: number }>(method: string, path: string, body?: object) => Promise<Answer>
let project: Project

beforeEach(async () => {
  const ada = await as('ada')
  // Hands on only the data of the response; `never` fits whatever type the caller asks for.
  send = async (method, path, body) => (await ada(path, { method, body })).data as never
  project = await send<Project>('POST', '/projects', { title: 'Trial' })
})

/**
 * Flattens each activity to one line, such as `DELETE Card Lamp` for an object with a type or
 * `JOIN Trial` for a plain text.
 */
const journal = async () =>
  (await send<Activity[]>('GET', `/projects/${project.id}/activities`)).map(({ verb, object }) =>
    typeof object === 'object' ? `${verb} ${object?.type} ${String(object?.value)}` : `${verb} ${object}`,
  )

it('tells of members who come and go, and of what kind a deleted thing was', async () => {
  const home = `/projects/${project.id}`
  const [ben] = await send<{ id: number }[]>('POST', `${home}/invites`, { email_or_usernames: ['ben'] })
  await send('DELETE', `${home}/members/${ben.id}`, {})
  const card = await send('POST', `/cards/${project.top_level_card_id}/children`, { title: 'Lamp' })
  await send('DELETE', `/cards/${card.id}`, {})
  const model = await send('POST', '/models', { name: 'Bug', project_id: project.id })
  await send('DELETE', `/models/${model.id}`, {})
  // Order and further entries, such as those for creating things, are left open.
  expect(await journal()).toEqual(
    expect.arrayContaining(['JOIN Trial', 'LEFT Trial', 'DELETE Card Lamp', 'DELETE CardModel Bug']),
  )
})

it('quotes a comment as it reads now, and not once it is deleted', async () => {
  const comments = `/cards/${project.top_level_card_id}/comments`
  const { id } = await send('POST', comments, { message: 'Hello' })
  await send('PUT', `${comments}/${id}`, { message: 'Bye' })
  // The exact list also shows that editing adds no entry of its own.
  expect(await journal()).toEqual(['CREATE CardComment Bye'])
  await send('DELETE', `${comments}/${id}`, {})
  expect(await journal()).toEqual([])
})

it('exports hours under one name for each person, and no title from a workspace closed to the reader', async () => {
  const type = await send('POST', '/log-types', { name: 'Hours', project_id: project.id })
  await send('POST', `/projects/${project.id}/invites`, { email_or_usernames: ['ben'] })
  const ben = await as('ben')
  const own = (await ben('/projects', { method: 'POST', body: { title: 'Own' } })).data as Project
  // Lamp is logged before ada takes her display name and Secret after it, yet both rows must show
  // `Ada M.`. Ben then moves Secret to his own project, which ada has not joined, so her export
  // leaves that title blank.
  for (const title of ['Lamp', 'Secret']) {
    const card = await send('POST', `/cards/${project.top_level_card_id}/children`, { title })
    const body = { type: type.id, attributes: [], date: '2027-03-05 10:30:00' }
    await send('POST', `/cards/${card.id}/logs`, body)
    await send('POST', '/me', { display_name: 'Ada M.' })
    if (title === 'Secret')
      await ben(`/cards/${card.id}/relocate`, { method: 'POST', body: { parent_id: own.top_level_card_id } })
  }
  const range = { project_id: project.id, from_date: '2027-03-01', to_date: '2027-03-31' }
  const file = await exportAs('ada', `/log-types/${type.id}/export`, range)
  expect((await file.text()).split('\r\n').slice(1)).toEqual([
    '"2027-03-05","Ada M.","Lamp"',
    '"2027-03-05","Ada M.",""',
  ])
})
