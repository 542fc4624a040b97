/*
 * Checks the group stores of this folder: moving groups, dates, the active group of a board,
 * loading groups together with their types, choosing and finding types, and following cards. The
 * stores are the shared ones from `services`, backed by an in-memory IndexedDB, so records would
 * pass from one test to the next. That is why `beforeEach` empties three of them and stores the
 * workspace again. Where a test needs the server, it puts a fake service in with `replaceService`.
 */
import 'fake-indexeddb/auto'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import '@/app/card'
import '@/app/card-groups'
import '@/app/card-models'
import { inGroup, makeCard, makeGroup, makeProject } from '@/app/card/store/fixtures'
import '@/app/common'
import '@/app/project'
import { replaceService, services } from '@/app/registry'
import '@/services'
import type { CardGroupType } from '@/services/records'

const { cardGroupStore, cardGroupSubscriptionStore, cardGroupTypeStore, cardModelStore, projectStore } =
  services
const project = makeProject(1)
const board = makeCard(2)

// `getActiveByParent` and other lookups read the workspace through a card's `project_id`, so it
// has to be back in the store after the clearing.
beforeEach(() => {
  for (const store of [cardGroupStore, cardGroupTypeStore, projectStore]) store.clear()
  projectStore.upsert(project)
})

// `order` holds the new positions by group id. From 2 to 5, group 2 takes 5 while groups 3, 4 and
// 5 step back to 2, 3 and 4; groups 1 and 6 lie outside the move and stay.
it.each([
  { from: 2, to: 5, order: [1, 5, 2, 3, 4, 6] },
  { from: 5, to: 2, order: [1, 3, 4, 5, 2, 6] },
  { from: 3, to: 3, order: [1, 2, 3, 4, 5, 6] },
])('moves a group from $from to $to among its siblings alone', ({ from, to, order }) => {
  const siblings = [1, 2, 3, 4, 5, 6].map((position) => makeGroup(position, { position }))
  // It has the same position as a sibling but another parent, so it must keep its 3, the last
  // number expected below.
  const elsewhere = makeGroup(9, { parent_id: 99, position: 3 })
  cardGroupStore.upsertMany([...siblings, elsewhere])
  cardGroupStore.relocate(cardGroupStore.get(from), to)
  expect(cardGroupStore.query().pluck('position')).toEqual([...order, 3])
})

// `new Date('2024-05-10')` would mean midnight UTC, which is still 9 May west of Greenwich. The
// expected date is local, and its month 4 is May because months count from 0.
it('reads dates as local days and keeps them as dates', () => {
  const group = cardGroupStore.upsert(makeGroup(1, { start_date: '2024-05-10' }))
  cardGroupStore.update(group, { title: 'New' })
  expect(group.start_date).toEqual(new Date(2024, 4, 10))
})

it('knows the active group of a board: the one that ends first', () => {
  const active = { is_active: true, owner: project.owner, parent_id: 2 }
  const later = makeGroup(1, { ...active, end_date: '2024-05-31' })
  const sooner = makeGroup(2, { ...active, end_date: '2024-05-10' })
  cardGroupStore.upsertMany([later, sooner])
  expect(cardGroupStore.getActiveByParent(board)?.id).toBe(2)
  // No end date counts as `-Infinity`, so this group comes before the one that ends on 10 May.
  cardGroupStore.upsert(makeGroup(3, active))
  expect(cardGroupStore.getActiveByParent(board)?.id).toBe(3)
})

it('hands groups on when their types are known, and asks for each type once', async () => {
  const answers: Record<string, unknown> = {
    list_all: [makeGroup(1, { type_id: 7 }), makeGroup(2, { type_id: 7 })],
    get_group_type: { id: 7, name: 'Status', used_by: [1] },
  }
  // Answers at once, so the order of the calls is the order in which the loader asks.
  const get = vi.fn((name: string, success: (data: unknown, response: unknown) => void) => {
    // The groups wait for their type.
    expect(cardGroupStore.count()).toBe(0)
    success(null, { data: answers[name], headers: () => null })
  })
  const action = (name: string) => ({
    __name__: name,
    prepare: () => ({ get: (success: () => void) => get(name, success) }),
  })
  replaceService('card_groupsService', { list_all: action('list_all') } as never)
  replaceService('project_group_typesService', { get_group_type: action('get_group_type') } as never)
  // The board is already held, so the loader learns its workspace from the store and no request
  // for a card shows up among the calls.
  services.cardStore.upsert(makeCard(1, { parent_id: null }))
  const groups = await cardGroupStore.loader().loadAllAvailableForCard({ id: 1 })
  // Both groups have type 7, yet it is asked for once.
  expect(get.mock.calls.map(([name]) => name)).toEqual(['list_all', 'get_group_type'])
  expect([groups.length, cardGroupTypeStore.exists(7)]).toEqual([2, true])
})

describe('group types', () => {
  const type = (id: number, fields: Partial<CardGroupType> = {}) => ({
    id,
    name: 'Sprint',
    used_by: [1],
    ...fields,
  })

  it('that hold the choices of a field are for cards that have the field', () => {
    replaceService('stylesheetService', { createTheme: (name) => name })
    cardModelStore.upsert({
      id: 5,
      name: 'Bug',
      used_by: [1],
      attributes: [{ id: 50, name: 'Area', type: 'group_type' }],
    })
    // Type 1 is plain, type 2 holds the choices of field 50, and type 3 belongs to another
    // workspace.
    cardGroupTypeStore.upsertMany([type(1), type(2, { attribute_id: 50 }), type(3, { used_by: [2] })])
    const typesFor = (model_id: number | null) =>
      cardGroupTypeStore
        .scopedByAvailableForCard(project, makeCard(3, { model_id }), true)
        .query()
        .pluck('id')
    // Field 50 belongs to model 5, so a card without a model loses type 2.
    expect([typesFor(5), typesFor(null)]).toEqual([[1, 2], [1]])
    expect(cardGroupTypeStore.scopedByEnabled(project).query().pluck('id')).toEqual([1])
  })

  it.each([' sprint ', 'SPRINT', 'Spr int'])('are found by the name "%s"', (name) => {
    cardGroupTypeStore.upsert(type(1))
    expect(cardGroupTypeStore.queryByName(project, name).length).toBe(1)
  })
})

it('follows a card through the groups whose cards the user follows', () => {
  const card = makeCard(3, { groups: [inGroup(1, 0), inGroup(2, 0)] })
  cardGroupSubscriptionStore.subscribe({ id: 1 }, { notify_card_changes: true })
  // Following a group is not enough: `notify_card_changes` is off by default, so group 2 yields no
  // pair.
  cardGroupSubscriptionStore.subscribe({ id: 2 })
  const pairs = cardGroupSubscriptionStore.getAllForCard(card, true)
  expect(pairs.map(([, group]) => group.title)).toEqual(['Group 1'])
  // Turns off the one subscription that covered the card; both groups are still followed.
  cardGroupSubscriptionStore.toggleCardNotifications({ id: 1 })
  expect(cardGroupSubscriptionStore.isSubscribedToCard(card)).toBe(false)
})
