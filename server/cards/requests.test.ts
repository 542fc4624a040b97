import { beforeEach, expect, it } from 'vitest'
import type { Card, CardGroup, Request, RequestForm } from '../../src/services/records.ts'
import { as, url } from '../testServer.ts'

async function visit<Answer = Request>(method: string, path: string, body?: object) {
  const headers = { 'Content-Type': 'application/json' }
  const response = await fetch(`${url}/api/1.0${path}`, { method, headers, body: JSON.stringify(body) })
  return { status: response.status, data: (await response.json()) as Answer }
}

let form: RequestForm
const idOf = (label: string) => form.fields.find((field) => field.label?.startsWith(label))!.id!
const answers = (more: Record<string, unknown> = {}) => {
  const given = { 'What happened': 'It hums', 'Your address': 'jo@example.com', ...more }
  return { data: Object.fromEntries(Object.entries(given).map(([label, value]) => [idOf(label), value])) }
}
const submit = (more?: Record<string, unknown>) => visit('POST', `/request-forms/${form.id}`, answers(more))

beforeEach(async () => {
  form = (await visit<RequestForm>('GET', '/request-forms/bug-report')).data
})

it('makes the card of a visitor, and shows them only what the form asks and what is meant for them', async () => {
  const choices = `/request-forms/${form.id}/field-choices/${idOf('How soon')}`
  const [today] = (await visit<CardGroup[]>('GET', choices)).data
  const { data: sent } = await submit({
    'How soon': [today.id],
    Photos: [['a.txt', 'data:text/plain;base64,SGk=']],
  })

  const ada = await as('ada')
  const card = `/cards/${sent.card_id}`
  expect((await ada(card)).data as Card).toMatchObject({
    title: 'It hums',
    from_request: { token: sent.token, email: 'jo@example.com' },
    groups: [{ title: 'Today' }, { title: 'New' }],
  })
  await ada(`${card}/attributes/Customer`, { method: 'POST', body: { value: 'Difficult' } })
  await ada(`${card}/comments`, { method: 'POST', body: { message: 'Among us' } })
  await ada(`${card}/comments`, { method: 'POST', body: { message: 'Sorry', show_in_request: true } })

  const { data: seen } = await visit('GET', `/requests/${sent.token}`)
  expect(seen.attributes.map(({ name }) => name)).toEqual(['E-mail', 'Photos'])
  expect(seen.comments.map(({ message }) => message)).toEqual(['Sorry'])
  expect(seen.current_group_id).toBe(form.tracking_groups[0].id)
})

it.each([
  ['a blank title', { 'What happened': ' ' }],
  ['no address', { 'Your address': '' }],
  ['a group that is no choice', { 'How soon': [1] }],
  ["somebody else's file", { Photos: [1] }],
])('refuses %s and leaves no card behind', async (_name, more) => {
  const ada = await as('ada')
  const count = async () => ((await ada(`/projects/${form.project_id}/cards`)).data as Card[]).length
  const before = await count()
  expect((await submit(more)).status).toBe(400)
  expect(await count()).toBe(before)
})

it('lets visitors do no more than the form allows', async () => {
  const request = `/requests/${(await submit()).data.token}`
  expect((await visit('PUT', request, answers({ 'What happened': 'It buzzes' }))).data.title).toBe(
    'It buzzes',
  )

  const ada = await as('ada')
  const body = { public_permission: 1, editable_after_submit: false, allow_comments: false }
  await ada(`/projects/${form.project_id}/request-forms/${form.id}`, { method: 'PUT', body })
  const attempts = await Promise.all([
    visit('PUT', request, answers()),
    visit('POST', `${request}/comments`, { message: 'Hello' }),
    visit('GET', `/request-forms/${form.id}/field-choices/${idOf('How soon')}`),
    submit(),
    visit('GET', '/requests/guessed'),
  ])
  expect(attempts.map(({ status }) => status)).toEqual([403, 403, 403, 403, 404])
})
