/*
 * Checks what a guest gets through a share link, and when such a link is refused. The tests sign
 * in as ada to share a card or a view of project 1, then fetch the link without signing in. They
 * also read and change records directly in db, which works because the server answers from the
 * same data. The helpers share and shareView do the creating and the first fetch, and return the
 * path for later requests.
 */
import { expect, test } from 'vitest'
import type { BoardPayload, Card, StreamItem } from '../../src/services/records.ts'
import { db } from '../db.ts'
import { as, url } from '../testServer.ts'

interface Shared {
  project: BoardPayload
  activities: StreamItem[]
  children: Card[]
}

/**
 * Plain fetch, without anybody signed in.
 */
const guest = (path: string) => fetch(`${url}/api/1.0${path}`)

async function share(object_type: string, object_id: unknown) {
  const ada = await as('ada')
  const { data } = await ada('/share', { method: 'POST', body: { project_id: 1, object_type, object_id } })
  const path = `/share/${(data as { token: string }).token}`
  return { path, ...((await (await guest(path)).json()) as { object: Shared }) }
}

/**
 * The view has to be stored first, since a link is made from its id. The cards come from a request
 * of their own and are not part of the shared object.
 */
async function shareView(view: object) {
  const ada = await as('ada')
  const { data } = await ada('/views', {
    method: 'POST',
    body: { name: 'For guests', project_id: 1, ...view },
  })
  const link = await share('view', (data as { id: number }).id)
  return { ...link, cards: (await (await guest(`${link.path}/cards`)).json()) as Card[] }
}

/**
 * A ref is looked up together with the project, because another project may use the same number.
 */
const cardNumber = (ref: number) => db.cards.first((card) => card.project_id === 1 && card.ref === ref)!

test('a shared view gives its own cards, and no key to anything else', async () => {
  const card = cardNumber(7)
  // Sharing the card itself gives it a token, which the answer for the view must not repeat.
  await share('card', card.id)
  card.from_request = { form_id: 1, token: 'for-the-sender' }
  // This card lies in another project and is tied to the shared one below, first by a relationship
  // and then by a formula that reads it.
  const gift = db.cards.first(({ project_id, ref }) => project_id !== 1 && ref > 0)!
  gift.title = 'Gift for the hundredth customer'
  const links = db.projects.need(1).attributes.find(({ type }) => type === 'relationships')!
  const { id, name, type } = links
  card.attributes.push({ id, name, type, value: [gift.id] })
  const body = { attributes: [{ name: 'Linked', type: 'formula', options: { query: `{${name}}` } }] }
  await (
    await as('ada')
  )('/projects/1/attributes', { method: 'POST', body })
  // The title filter narrows the view to this one card.
  const { object, cards } = await shareView({ mode: 'list', filter: `{title}="${card.title}"` })
  expect(cards.map(({ id }) => id)).toEqual([card.id])
  expect(object.project).toMatchObject({ user_permissions: [] })
  // Searching the whole answer as text finds a secret in whatever field it might turn up.
  const everything = JSON.stringify([object, cards])
  const secrets = [
    card.share_token!,
    'for-the-sender',
    db.projects.need(1).push_id,
    db.users.first(({ username }) => username === 'ben')!.email,
    'Road to launch',
    'Suggest an idea',
    gift.title,
    'https://data.example.com',
  ]
  // Comparing the filtered list with an empty one makes a failure show which secrets got out.
  expect(secrets.filter((secret) => everything.includes(secret))).toEqual([])
  // The link opens its own routes, not the ordinary one for the card.
  expect((await guest(`/cards/${card.id}`)).ok).toBe(false)
})

test('a shared view means the day of whoever opens it', async () => {
  // These zones are 14 hours ahead of UTC and 11 behind, thus 25 hours apart. At noon UTC it is
  // 02:00 of the next day in the first and 01:00 of the same day in the second.
  const [east, west] = ['Pacific/Kiritimati', 'Pacific/Pago_Pago']
  // The Swedish locale writes days as year-month-day, the form in which the attribute holds them.
  const today = new Date().toLocaleDateString('sv', { timeZone: east })
  // The view names no board and leaves out descendants, so the card must lie directly on the main
  // board, as card 7 does.
  const board = cardNumber(7).parent_id
  const card = db.cards.first(
    ({ parent_id, attributes }) => parent_id === board && attributes.some(({ type }) => type === 'date'),
  )!
  card.attributes.find(({ type }) => type === 'date')!.value = { start: null, end: today }
  const { path } = await shareView({ mode: 'list', filter: `{title}="${card.title}" {$date}=today()` })
  const seenIn = async (zone: string) =>
    ((await (await guest(`${path}/cards?timezone=${zone}`)).json()) as Card[]).length
  // It is never the same day in both.
  expect([await seenIn(east), await seenIn(west)]).toEqual([1, 0])
})

test('a shared journal gives what its filters show, and no cards or columns', async () => {
  const ben = db.users.first(({ username }) => username === 'ben')!
  const filters = {
    actors: [ben.id],
    actions: [{ verb: 'MOVE', object: { type: 'Card' } }],
    dates: 'last_seven_days',
  }
  const { object, cards } = await shareView({ mode: 'activities', mode_options: { filters } })
  expect([cards, object.project.board_groups]).toEqual([[], undefined])
  // Without this an empty list would pass the loop below unnoticed.
  expect(object.activities).not.toEqual([])
  for (const activity of object.activities) {
    expect(activity).toMatchObject({ actor: { id: ben.id }, verb: 'MOVE' })
    // Seven days back from today begin at a midnight less than seven times 24 hours ago, whatever
    // the zone, so eight days leave room. Activity dates are in Unix seconds, hence the division.
    expect(activity.date).toBeGreaterThan(Date.now() / 1000 - 8 * 86_400)
  }
})

test('shared logs name their cards without telling more of them', async () => {
  const { object, cards } = await shareView({ mode: 'logs' })
  expect(cards).not.toEqual([])
  expect(new Set(cards.map(({ id }) => id))).toEqual(new Set(object.activities.map(({ card_id }) => card_id)))
  expect(cards.flatMap(({ attributes }) => attributes)).toEqual([])
})

test('a shared card comes with its children, until the link is withdrawn', async () => {
  const card = cardNumber(1)
  const { path, object } = await share('card', card.id)
  // The comparison also fails for a card without children, since the set would then be empty.
  expect(new Set(object.children.map(({ parent_id }) => parent_id))).toEqual(new Set([card.id]))
  await (
    await as('ada')
  )(path, { method: 'DELETE' })
  expect((await guest(path)).status).toBe(404)
})

test('a card of another workspace cannot be shared through one’s own', async () => {
  // The number of shares is taken beforehand to show that the refused request stored nothing.
  const [foreign, before] = [db.cards.first(({ project_id }) => project_id !== 1)!, db.shares.all().length]
  const body = { project_id: 1, object_type: 'card', object_id: foreign.id }
  const { status } = await (await as('ada'))('/share', { method: 'POST', body })
  expect([status, db.shares.all().length]).toEqual([404, before])
})

test('the link to the view of a sub-board ends with that board', async () => {
  // A ref above 0 leaves out the main board itself.
  const board = db.cards.first((card) => card.project_id === 1 && card.ref > 0 && card.board_created)!
  const { path } = await shareView({ mode: 'list', card_ref: board.ref })
  const ada = await as('ada')
  await ada(`/cards/${board.id}`, { method: 'DELETE' })
  // Both routes are asked, because the object and its cards are answered separately.
  expect([(await guest(path)).status, (await guest(`${path}/cards`)).status]).toEqual([404, 404])
})

test('a colleague’s private view cannot be shared', async () => {
  const [ada, ben] = [await as('ada'), await as('ben')]
  const { data } = await ben('/views', { method: 'POST', body: { name: 'Mine', project_id: 1 } })
  // Ben's view was created without the public flag, so it is private to him.
  const body = { project_id: 1, object_type: 'view', object_id: (data as { id: number }).id }
  expect((await ada('/share', { method: 'POST', body })).status).toBe(403)
})
