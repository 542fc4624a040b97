import { beforeEach, expect, it } from 'vitest'
import type { Activity, Project } from '../../src/services/records.ts'
import { as } from '../testServer.ts'

let send: <Answer = { id: number }>(method: string, path: string, body?: object) => Promise<Answer>
let project: Project

beforeEach(async () => {
  const ada = await as('ada')
  send = async (method, path, body) => (await ada(path, { method, body })).data as never
  project = await send<Project>('POST', '/projects', { title: 'Trial' })
})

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
  expect(await journal()).toEqual(
    expect.arrayContaining(['JOIN Trial', 'LEFT Trial', 'DELETE Card Lamp', 'DELETE CardModel Bug']),
  )
})

it('quotes a comment as it reads now, and not once it is deleted', async () => {
  const comments = `/cards/${project.top_level_card_id}/comments`
  const { id } = await send('POST', comments, { message: 'Hello' })
  await send('PUT', `${comments}/${id}`, { message: 'Bye' })
  expect(await journal()).toEqual(['CREATE CardComment Bye'])
  await send('DELETE', `${comments}/${id}`, {})
  expect(await journal()).toEqual([])
})
