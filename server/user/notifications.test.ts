import { beforeEach, expect, it } from 'vitest'
import type { Activity, Project } from '../../src/services/records.ts'
import { as } from '../testServer.ts'

async function send<Answer = { id: number }>(user: string, line: string, body?: object): Promise<Answer> {
  const [method, path] = line.split(' ')
  const { status, data } = await (await as(user))(path, { method, body })
  expect(status, line).toBe(200)
  return data as Answer
}

let project: Project
let card: { id: number }

beforeEach(async () => {
  project = await send<Project>('ben', 'POST /projects', { title: 'Trial' })
  await send('ben', `POST /projects/${project.id}/invites`, { email_or_usernames: ['ada', 'chiara'] })
  card = await send('ben', `POST /cards/${project.top_level_card_id}/children`, { title: 'Lamp' })
  await send('chiara', `POST /cards/${card.id}/subscription`, {})
})

const verbs = (activities: Activity[]) =>
  activities.filter(({ project_id }) => project_id === project.id).map(({ verb }) => verb)
const unread = async (user: string) => verbs(await send(user, 'GET /notifications'))
const inbox = async (user: string) =>
  verbs((await send<{ activities: Activity[] }>(user, 'GET /inbox')).activities)

it('tells a mention to those named who may read it, and as a comment to followers', async () => {
  await send('ben', `POST /cards/${card.id}/comments`, { message: '@ada and @nora, is it bright enough?' })
  expect(await Promise.all(['ada', 'chiara', 'nora', 'ben'].map(unread))).toEqual([
    ['MENTION'],
    ['CREATE'],
    [],
    [],
  ])

  await send('ada', 'DELETE /notifications', {})
  expect(await unread('ada')).toEqual([])
  expect(await Promise.all(['ada', 'chiara', 'nora'].map(inbox))).toEqual([
    ['MENTION'],
    ['CREATE', 'CREATE'],
    [],
  ])
  expect(verbs(await send('chiara', `GET /projects/${project.id}/activities`))).not.toContain('MENTION')
})

it("keeps one's own answer with the card that it answers", async () => {
  await send('ada', `POST /cards/${card.id}/comments`, { message: 'Nobody has asked me' })
  expect(await inbox('ada')).toEqual([])
  await send('ben', `POST /cards/${card.id}/comments`, { message: 'Red or blue, @ada?' })
  await send('ada', `POST /cards/${card.id}/comments`, { message: 'Blue, @ben' })
  expect(await inbox('ada')).toEqual(['CREATE', 'MENTION', 'CREATE'])
})

it('tells followers of changes in batches, and that their card is gone', async () => {
  await send('ben', `POST /projects/${project.id}/batch`, { operation: 'archive', card_ids: [card.id] })
  await send('ben', `DELETE /cards/${card.id}`, {})
  expect(await unread('chiara')).toEqual(['ARCHIVE', 'DELETE'])
})

it("feeds a calendar with the user's own cards", async () => {
  const feed = await (await fetch(await send<string>('ada', 'GET /calendar-url'))).text()
  expect(feed).toContain('SUMMARY:Compare three couriers')
  expect(feed).not.toContain('SUMMARY:A logo that works at 16 pixels')
})

it('feeds a calendar for each search', async () => {
  for (const word of ['couriers', 'logo']) {
    const { url } = await send<{ url: string }>('ada', `GET /search/ical-url?q=${word}`)
    const feed = await (await fetch(url)).text()
    expect(feed.includes('SUMMARY:Compare three couriers')).toBe(word === 'couriers')
  }
})
