/*
 * Opens workspaces against a test server and checks what the stores hold, what is saved on the
 * device and what comes back without a connection. `loadBoard` fills the stores,
 * `projectLocalStorage.init` ties a workspace to a `Screen`, and ending that screen leaves the
 * workspace. `heldOf` and `idsOf` bring stores and server answers into a form that can be
 * compared. Saving goes on in the background, so the tests wait with `written` or a poll before
 * they judge a copy.
 */
import { createStore, values } from 'idb-keyval'
import { beforeEach, expect, it } from 'vitest'
import { AttributeGroup } from '@/app/attributes/AttributeGroup'
import { appEvents } from '@/app/common/appEvents'
import { replaceService, services } from '@/app/registry'
import { Screen } from '@/app/screen'
import type { BoardPayload, Project } from '@/services/records'
import { Matchers, StoreRegistry, type StoredRecord, type StoreResults } from '@/store'
import { StoreLocalStorage } from '@/store/saved/storeLocalStorage'
import { as, post } from '../../../server/testServer'
import { signIn } from './fixtures'
import { saveCardsElsewhere } from './offline/saveCardsElsewhere'

const {
  cardGroupStore,
  cardGroupSubscriptionStore,
  cardGroupTypeStore,
  cardModelStore,
  cardStateStore,
  cardStore,
  cardSubscriptionStore,
  projectLocalStorage,
  projectLogTypeStore,
  projectMemberStore,
  projectStore,
  projectStoreLoader,
  requestFormStore,
  viewStore,
} = services

const connectivity = { offline: false }

beforeEach(async () => {
  connectivity.offline = false
  replaceService('connectivity', connectivity)
  replaceService('appContext', { recentlyOpenedBoards: [] })
  await signIn('ada')
})

const payloadOf = async (project: string) =>
  (await (await as('ada'))(`/projects/${project}/board`)).data as BoardPayload

const collections = [
  'board_groups',
  'board_states',
  'models',
  'group_types',
  'log_types',
  'views',
  'members',
  'card_subscriptions',
  'group_subscriptions',
  'request_forms',
] as const

/** What the stores hold of a workspace, under the names that the server uses. */
const heldOf = (project: Project): Record<(typeof collections)[number], StoreResults<StoredRecord>> => ({
  board_groups: cardGroupStore.query(),
  board_states: cardStateStore.query({ alias: Matchers.notNull }),
  models: cardModelStore.scopedByEnabled(project).query({ base_model_id: Matchers.isFalsy }),
  group_types: cardGroupTypeStore.scopedByEnabled(project, true).query(),
  log_types: projectLogTypeStore.scopedByProject(project).query(),
  views: viewStore.scopedByProject(project).query({ _draft: Matchers.isFalsy }),
  members: projectMemberStore.scopedByProject(project).query(),
  card_subscriptions: cardSubscriptionStore.query(),
  group_subscriptions: cardGroupSubscriptionStore.query(),
  request_forms: requestFormStore.scopedByProject(project).query(),
})

const mapValues = <T, U>(record: Record<string, T>, map: (value: T) => U): Record<string, U> =>
  Object.fromEntries(Object.entries(record).map(([name, value]) => [name, map(value)]))

const idsOf = (records: Iterable<object>) =>
  Array.from(records, (record) => {
    // A record without an `id` is known by its `card_id`, or else by its `group_id`, so
    // subscriptions can be compared like the rest.
    const { id, card_id, group_id } = record as Record<string, number>
    return id ?? card_id ?? group_id
  }).sort((a, b) => a - b)

it('opens a workspace with all that belongs to it, each in its store', async () => {
  const payload = await payloadOf('spring-launch')
  const { project, board } = await projectStoreLoader.loadBoard('spring-launch')
  // What somebody else has deleted since must go when it opens again; the user's own draft must not.
  viewStore.insert({ id: 998, project_id: project.id })
  // `heldOf` leaves drafts out of the comparison, so this one is looked up by its id at the end.
  const draft = viewStore.upsertDraftView({ project_id: project.id })
  projectMemberStore.insert({ id: 997, project_id: project.id })
  // A copy of a real group, so that only its id tells it from those the server sends.
  cardGroupStore.insert({ ...cardGroupStore.get(payload.board_groups![0].id), id: 996 })
  await projectStoreLoader.loadBoard('spring-launch')

  const held = heldOf(project)
  for (const name of collections) {
    // `expect.soft` goes on after a mismatch, so one run names each collection that differs. One
    // that the answer leaves out must be empty in its store.
    expect.soft(idsOf(held[name]), name).toEqual(idsOf(payload[name] ?? []))
    expect(project).not.toHaveProperty(name)
  }
  expect(viewStore.exists(draft.id)).toBe(true)
  expect(projectStore.get(payload.id)).toBe(project)
  expect(cardStore.get(payload.top_level_card_id)).toBe(board)
  expect(cardModelStore.getBaseModels(project).map(({ id }) => id)).toEqual([
    `org${project.owner.id}`,
    `project${project.id}`,
  ])
  expect(projectLogTypeStore.query().first()?.attributes).toBeInstanceOf(AttributeGroup)
})

/** Stores are written a second after their last change. */
const written = () =>
  expect.poll(() => [...StoreLocalStorage['items'].values()].filter((item) => item.pending())).toEqual([])

it('keeps the members of a personal workspace when an answer leaves them out', async () => {
  const { project } = await projectStoreLoader.loadBoard('band-rehearsals')
  const members = projectMemberStore.scopedByProject(project)
  const before = idsOf(members.query())
  expect(before).toContain(`project-owner-${project.id}`)
  // With the owner as the only member, the loss of the others would not show.
  expect(before.length).toBeGreaterThan(1)
  await projectStoreLoader.get.load(project.id)
  expect(idsOf(members.query())).toEqual(before)
})

it('opens a workspace without a connection as it was left, also after another one and a restart', async () => {
  // Some stores hold the records of all workspaces together.
  await projectStoreLoader.loadBoard('band-rehearsals')
  const { project, board } = await projectStoreLoader.loadBoard('spring-launch')
  const page = new Screen()
  await projectLocalStorage.init(page, project)
  await cardStore.loader().loadAllCardsOf(project)
  const cards = cardStore.scopedByProject(project)
  const [card] = cards.query({ parent_id: board.id }).toArray()
  // Changed after the cards were loaded, so a copy that was taken at loading would fail the
  // comparison below.
  cardStore.update(card, { title: 'Changed at the last moment' })
  const held = () => ({ ...heldOf(project), cards: cards.query() })
  const byId = (records: StoreResults<StoredRecord>) => records.sortBy('id').toArray()
  const before = structuredClone(mapValues(held(), byId))
  // Two empty results would be equal as well, so there must be something to restore.
  expect(before.cards.length).toBeGreaterThan(50)
  expect(before.card_subscriptions).not.toEqual([])

  page.end()
  expect(cards.query().toArray()).toEqual([board])
  expect(cardSubscriptionStore.count()).toBe(0)

  const other = new Screen()
  await projectLocalStorage.init(other, (await projectStoreLoader.loadBoard('band-rehearsals')).project)
  other.end()

  // A write that is still waiting would be missing from what the restart reads back.
  await written()
  // Stands for the restart: the stores are emptied in memory, then filled from what was saved.
  StoreRegistry.clearAll()
  await StoreRegistry.whenRestored()
  connectivity.offline = true
  const saved = projectStore.query({ slug: 'spring-launch' }).first()!
  const again = new Screen()
  expect(await projectLocalStorage.initSaved(again, saved)).toBe(true)
  expect(mapValues(held(), byId)).toEqual(before)
  expect(saved.top_level_card).toBe(cardStore.get(board.id))
  expect(projectLogTypeStore.query().first()?.attributes).toBeInstanceOf(AttributeGroup)
  // Or it would save what the next test changes.
  again.end()
})

it('brings the copy of a workspace up to date with what is written after it was left', async () => {
  // `amend` leaves the active workspace alone, so none may count as active here, or the copy would
  // stay as it is.
  replaceService('boardContext', { isActiveProject: () => false })
  saveCardsElsewhere(services)
  const { project } = await projectStoreLoader.loadBoard('spring-launch')
  const page = new Screen()
  await projectLocalStorage.init(page, project)
  await cardStore.loader().loadAllCardsOf(project)
  const cards = cardStore.scopedByProject(project)
  // The renamed card must not lie below `parent`: deleting a card takes all below it out of the
  // copy, and the new title would go with it.
  const [renamed, parent] = [8, 1].map((ref) => cards.query({ ref }).first()!)
  page.end()

  const ada = await as('ada')
  await ada(`/cards/${renamed.id}`, { method: 'PUT', body: { title: 'Late' } })
  // Plays the end of a write. The card has left the store with its page, so the `unlocked` handler
  // fetches it from the server, where the request above has already set the new title.
  cardStore.lock(renamed).success()
  appEvents.emit('cardDeleted', parent)
  // Reads the copy by restoring it into the store. The store is emptied again afterwards, so that
  // the next poll sees the copy and not what this one left behind.
  const saved = async () => {
    await cards.restoreSnapshot()
    const titles = cards.query().pluck('title')
    const isThere = cards.exists(parent.id)
    const below = cardStore.scopedByParent(parent, undefined, true).count()
    cards.removeAll()
    return [titles.includes('Late'), isThere, below]
  }
  await expect.poll(saved).toEqual([true, false, 0])
})

it('does not take a workspace that was only listed for one that is kept', async () => {
  await projectStoreLoader.loadForUser(null)
  const listed = projectStore.query({ slug: 'spring-launch' }).first()!
  expect(await projectLocalStorage.initSaved(new Screen(), listed)).toBe(false)
})

it('keeps nothing of a workspace that the server closes to the user, and all of the others', async () => {
  replaceService('appContext', { recentlyOpenedBoards: [], notify() {} })
  replaceService('boardContext', { isActiveProject: () => false })
  replaceService('router', {})
  const { project: other } = await projectStoreLoader.loadBoard('support-desk')
  // Takes just the collections that `heldOf` narrows to one workspace. The other stores are
  // queried as a whole and change when the second workspace opens.
  const idsOfOther = () => {
    const { models, group_types, log_types, views, members, request_forms } = heldOf(other)
    return [models, group_types, log_types, views, members, request_forms].map(idsOf)
  }
  const { project } = await projectStoreLoader.loadBoard('spring-launch')
  const before = idsOfOther()
  const page = new Screen()
  await projectLocalStorage.init(page, project)
  await cardStore.loader().loadAllCardsOf(project)
  page.end()
  await written()
  const saved = async () => JSON.stringify(await values(createStore('StoreV1', 'records')))
  // The closing comma keeps an id of 12 from being found in 120.
  const ofProject = `"project_id":${project.id},`
  // Shows that the text can be found at all; without this, its absence at the end would prove
  // nothing.
  expect(await saved()).toContain(ofProject)

  for (const { id } of [project, other]) projectStore.update({ id, dashboard_group: 1 })
  // The list now names neither workspace, but only `project` is refused when asked for by itself.
  // Missing from the list alone must not cost `other` its records.
  await post('/test/rules', [
    { path: '/projects/grouped', answer: { orgs: [] } },
    { path: `/projects/${project.id}`, status: 403 },
  ])
  await projectStoreLoader.loadForUser(null)
  await expect.poll(() => projectStore.exists(project.id)).toBe(false)
  await written()
  expect(await saved()).not.toContain(ofProject)
  expect(idsOfOther()).toEqual(before)
})
