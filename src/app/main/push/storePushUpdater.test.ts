import 'fake-indexeddb/auto'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, it } from 'vitest'
import '@/app/activities'
import '@/app/attributes'
import '@/app/card'
import { keepBuiltinStates } from '@/app/card/store/cardStateStore'
import '@/app/card-groups'
import '@/app/card-models'
import '@/app/cards-views'
import '@/app/common'
import '@/app/org'
import '@/app/project'
import '@/app/project-roles'
import { replaceService, services } from '@/app/registry'
import '@/app/requests'
import '@/services'
import { TarselPushConnection } from '@/services/push/connection'
import type { Card, CardGroup, GroupedProjects, Project, User } from '@/services/records'
import { createServer } from '../../../../server/app'
import { StorePushUpdater } from './storePushUpdater'

let app: Awaited<ReturnType<typeof createServer>>
let project: Project
let url = ''
let token = ''

/** Somebody else at work on the server. */
async function remotely<Data>(method: string, path: string, body?: object): Promise<Data> {
  const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
  const answer = await fetch(url + path, { method, headers, body: body && JSON.stringify(body) })
  return (await answer.json()) as Data
}

const theirCards = () =>
  remotely<Card[]>('GET', `/api/1.0/projects/${project.id}/cards?per_page=1000&sort=smart`)
const theirGroups = () => remotely<CardGroup[]>('GET', `/api/1.0/cards/${project.top_level_card.id}/groups`)

beforeAll(async () => {
  app = await createServer({ testControls: true })
  await app.listen({ host: '127.0.0.1', port: 0 })
  url = `http://127.0.0.1:${(app.server.address() as AddressInfo).port}`
  token = (await remotely<{ token: string }>('POST', '/test/token', { user: 'ada' })).token
  const me = await remotely<User>('GET', '/api/1.0/me')

  services.tarselServiceFactory.setBaseUrl(url)
  services.tarselServiceFactory.setDefaultHeader('Authorization', `Bearer ${token}`)
  replaceService('currentUser', me)
  replaceService('router', {})
  replaceService('swalService', { hideProcessingMessage: () => {} })
  replaceService('stylesheetService', { createTheme: (name) => name })
  const board = { refreshFilter: () => {}, refreshFilterAfterCardChange: () => {} }
  replaceService('boardContext' as never, board as never)

  const { orgs } = await remotely<GroupedProjects>('GET', '/api/1.0/projects/grouped')
  const { id } = orgs.flatMap(([, projects]) => projects).find(({ slug }) => slug === 'spring-launch')!
  project = await services.projectStore.loader().get.load(id)
  await services.cardGroupTypeStore.loader().loadAllForProject(project)
  await services.cardGroupStore.loader().loadAllAvailableForCard(project.top_level_card)
  await services.cardStore.loader().loadAllCardsOf(project)
  const room = await new TarselPushConnection(url, me.socketio_token).join(project.push_id)
  new StorePushUpdater().listen(room, { project, nextUpdate: (update) => update() })
})

afterAll(() => app.close())

const placesOf = ({ groups }: Card) => groups.map(({ id, position }) => `${id}: ${position}`).sort()

const inBrief = (card: Card) => {
  const { id, parent_id, position, state, finished, nb_children, nb_finished_children } = card
  return [
    id,
    parent_id,
    position,
    state,
    finished,
    ...placesOf(card),
    nb_children,
    nb_finished_children,
  ].join(' ')
}

const groupInBrief = ({ id, position, nb_cards, nb_finished_cards, progress }: CardGroup) =>
  [id, position, nb_cards, nb_finished_cards, progress].join(' ')

/** The same row of numbers for the same seed. */
function numbers(seed: number) {
  return (below: number) => {
    seed = (seed * 1_103_515_245 + 12_345) % 2 ** 31
    return Math.floor((seed / 2 ** 31) * below)
  }
}

it('ends where the server is, whatever others do and however fast', { timeout: 60_000 }, async () => {
  const random = numbers(7)
  const pick = <T>(list: readonly T[]): T => list[random(list.length)]
  const top = project.top_level_card.id
  const archived = { cards: [] as Card[], groups: [] as CardGroup[] }

  for (let i = 0; i < 100; i++) {
    const cards = (await theirCards()).filter(({ parent_id, is_link }) => parent_id === top && !is_link)
    const [card, group] = [pick(cards), pick(await theirGroups())]
    const [ofCard, ofGroup] = [`/api/1.0/cards/${card.id}`, `/api/1.0/cards/${top}/groups/${group.id}`]
    const [group_id, state] = [
      [group.id],
      pick(['completed', 'undecided', group.card_state ? group.id : 'closed']),
    ]
    const [oldCard, oldGroup] = [archived.cards.at(-1), archived.groups.at(-1)]
    const batch = {
      operation: pick(['archive', 'restore', 'relocate', 'set_state', 'copy', 'add_to_group', 'delete']),
      params: { state: 'completed', group_id },
      with_archived: true,
      card_ids: [card.id, pick(cards).id],
    }
    const [method, path, body] = pick<[string, string, object?]>([
      ['POST', `${ofCard}/relocate`, { group_id, position: random(4) }],
      ['POST', `${ofCard}/relocate`, { position: 1 + random(20) }],
      ['POST', `${ofCard}/add-to-group`, { group_id, position: random(3) }],
      ['POST', `${ofCard}/remove-from-group`, { group_id: card.groups.slice(0, 1).map(({ id }) => id) }],
      ['PUT', ofCard, { state }],
      ['POST', `/api/1.0/cards/${top}/children`, { title: `Card ${i}`, group_id }],
      ['POST', `${ofCard}/archive`],
      ['DELETE', `/api/1.0/cards/${(oldCard ?? card).id}/archive`],
      ['DELETE', ofCard],
      ['POST', `${ofGroup}/relocate`, { position: 1 + random(4) }],
      ['POST', `${ofGroup}/set-cards-state`, { state: pick(['completed', 'undecided']) }],
      ['POST', `${ofGroup}/archive`, { archive_children: random(2) === 1 }],
      ['DELETE', `/api/1.0/cards/${top}/groups/${(oldGroup ?? group).id}/archive`, { restore_cards: true }],
      ['POST', `/api/1.0/projects/${project.id}/batch`, batch],
    ])
    await remotely(method, path, body)
    if (method === 'POST' && path === `${ofCard}/archive`) archived.cards.push(card)
    if (method === 'POST' && path === `${ofGroup}/archive`) archived.groups.push(group)
  }

  const cards = services.cardStore.scopedByProject(project, false)
  const groups = services.cardGroupStore.scopedByAvailableForChildren(project.top_level_card, false)
  const [expectedCards, expectedGroups] = [await theirCards(), await theirGroups()]
  const patience = { timeout: 10_000, interval: 100 }
  await expect
    .poll(() => cards.query().toArray().map(inBrief).sort(), patience)
    .toEqual(expectedCards.map(inBrief).sort())
  await expect
    .poll(() => groups.query().toArray().map(groupInBrief).sort(), patience)
    .toEqual(expectedGroups.map(groupInBrief).sort())
})

it('lets a card alone while it is written here', async () => {
  const { cardStore } = services
  const card = cardStore.scopedByParent(project.top_level_card, false).query().first()!
  const lock = cardStore.lock(card)
  const { title } = card
  await remotely('PUT', `/api/1.0/cards/${card.id}`, { title: 'Renamed elsewhere' })
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect(card.title).toBe(title)
  lock.success()
  await expect.poll(() => card.title).toBe('Renamed elsewhere')
})

it('lets deleted groups go with the states they stood for, and moves the others only once', async () => {
  const { cardGroupStore, cardStateStore } = services
  keepBuiltinStates(services)
  const groups = `/api/1.0/cards/${project.top_level_card.id}/groups`
  const { type_id } = (await theirGroups())[0]
  const made: CardGroup[] = []
  for (const title of ['Kept', 'Archived', 'Deleted', 'Last'])
    made.push(await remotely('POST', groups, { type_id, title, card_state: 'completed' }))
  const [kept, archived, deleted, last] = made
  await expect.poll(() => made.every(({ id }) => cardStateStore.exists(id))).toBe(true)

  await remotely('POST', `${groups}/${archived.id}/archive`)
  for (const { id } of [archived, deleted]) {
    await remotely('DELETE', `${groups}/${id}`)
    await expect.poll(() => cardGroupStore.exists(id)).toBe(false)
  }
  expect(cardGroupStore.get(last.id).position).toBe(cardGroupStore.get(kept.id).position + 1)
  expect(made.map(({ id }) => cardStateStore.exists(id))).toEqual([true, false, false, true])
})
