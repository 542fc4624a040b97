/*
 * Checks what a mode gets to see through `wrappedSource`: which cards stand in which group for
 * each kind of grouping, and how options are kept. The source is fed by `useWrappedView` from
 * reactive host props, as in the application, and `lists` reads the result back by group title.
 * Cards are cleared before each test, whereas group types, groups and card types stay in their
 * stores.
 */
import 'fake-indexeddb/auto'
import { beforeEach, expect, test } from 'vitest'
import { nextTick, shallowReactive } from 'vue'
import { inGroup, makeCard, makeGroup } from '@/app/card/store/fixtures'
import { services } from '@/app/registry'
import type { Card, FieldValue, GroupBySpec, View } from '@/services/records'
import { workspaces } from './testWorkspaces'
import { fetchGroupSeeds, type GroupSeeds } from './group-by/fetchGroupSeeds'
import { useWrappedView, type CardsViewHostProps } from './host/useWrappedView'
import type { ModeOptions } from './modes/cardsViewModes'
import { wrappedSource } from './wrappedSource'

const { cardGroupStore, cardGroupTypeStore, cardModelStore, cardStore } = services
beforeEach(() => cardStore.clear())

/** A kanban of the cards below 100, as a host wraps it. */
function show(spec: GroupBySpec, seeds?: GroupSeeds) {
  // Being shallow, this notices when `view` or `store` is replaced as a whole, not when something
  // inside them changes. Tests therefore assign new objects.
  const host = shallowReactive<CardsViewHostProps>({
    view: { mode: 'kanban', group_by: [spec] } as View,
    store: cardStore.scoped(({ id }) => Number(id) < 100),
    groupByGroups: [seeds],
  })
  const { withCards } = useWrappedView(host)
  const told: ModeOptions[] = []
  // The getter makes the source read the present wrapped view each time. `onChange` only notes the
  // options and does not pass them back to the host, so the view never learns of them unless a
  // test sets it.
  const source = wrappedSource({
    get view() {
      return withCards.value!
    },
    onChange: (options) => told.push(options),
  })
  const ids = (cards: Iterable<Card>) => [...cards].map(({ id }) => id)
  // Reads everything anew at each call, so it can be called again after a change. Only the first
  // level is looked at.
  const lists = () => {
    const [level] = source.levels
    const groups = level.getGroupStore().query().toArray()
    return {
      ...Object.fromEntries(groups.map((group) => [group.title, ids(source.cardsIn(group))])),
      ungrouped: ids(level.ungroupedCardsStore.query()),
    }
  }
  return { host, source, told, lists }
}

const holding = (id: number, type: FieldValue['type'], value: unknown, name = 'Stage') =>
  makeCard(id, { attributes: [{ id: 7, name, type, value }] })

test('by a name, every card stands under each of its titles or else among the ungrouped', () => {
  // Case does not count, accents do: 'DONE' and 'done' stand under 'Done', but 'Ete' does not
  // stand under 'Été'. Card 2 has two values and stands twice. Card 8 has the right value in a
  // field of another name. Card 9 is archived and card 100 outside the store, so neither shows up,
  // not even among the ungrouped.
  cardStore.upsertMany([
    makeCard(1, { groups: [{ ...inGroup(1, 0), title: 'DONE' }] }),
    holding(2, 'choice', [
      ['d', 'Done'],
      ['e', 'Été'],
    ]),
    holding(3, 'labels', [['done', '#f00']]),
    holding(4, 'members', [{ id: 1, username: 'ada', display_name: 'Ada M.' }]),
    holding(5, 'bool', true),
    holding(6, 'number', 3),
    holding(7, 'choice', [['e', 'Ete']]),
    holding(8, 'choice', [['d', 'Done']], 'Other'),
    { ...holding(9, 'bool', true), is_archived: true },
    holding(100, 'bool', true),
  ])
  const seeds = ['Done', 'Été', 'Ada M.', 'Yes', '3'].map((title) => ({ title }))
  const { lists } = show({ type: 'name', id: 'Stage' }, seeds)
  expect(lists()).toEqual({ Done: [1, 2, 3], Été: [2], 'Ada M.': [4], Yes: [5], 3: [6], ungrouped: [7, 8] })

  // Without its group, card 1 moves to the ungrouped in the same source, with no new seeds.
  cardStore.update(cardStore.get(1), { groups: [] })
  expect(lists()).toMatchObject({ Done: [2, 3], ungrouped: [1, 7, 8] })
})

test('the yes and no of the server are known in every language', async () => {
  const { translation } = services
  await translation.loadAndSet('de')
  cardStore.upsertMany([holding(1, 'bool', true), holding(2, 'bool', false)])
  // The seeds keep the English words of the server, while the groups are titled, and the cards
  // matched, in the language that is set.
  const { lists } = show({ type: 'name', id: 'Stage' }, [{ title: 'Yes' }, { title: 'No' }])
  expect(lists()).toEqual({ Ja: [1], Nein: [2], ungrouped: [] })
  // The language is shared by the tests, and a later one expects 'Yes' and 'No'.
  await translation.loadAndSet('en')
})

test.each([
  ['projects', { Launch: [1], 'Desk (old)': [2], Notes: [5], Band: [6], Guest: [7], ungrouped: [] }],
  ['orgs', { Acme: [1, 2], 'Personal workspace': [5], 'Shared workspaces': [6, 7], ungrouped: [] }],
  ['teams', { Design: [1], ungrouped: [2, 5, 6, 7] }],
] as const)('by %s, the groups are those of the found cards', async (type, expected) => {
  const { launch, desk, notes, band, guest } = workspaces
  // Each card has the id of its workspace, so the numbers expected above can be read as workspaces
  // too.
  const cards = cardStore.upsertMany(
    [launch, desk, notes, band, guest].map(({ id }) => makeCard(id, { project_id: id })),
  )
  const [seeds] = await fetchGroupSeeds([{ type }], { cards })
  expect(show({ type }, seeds).lists()).toEqual(expected)
  // Without seeds there are no groups to stand in, and every card is ungrouped.
  expect(show({ type }).lists()).toEqual({ ungrouped: [1, 2, 5, 6, 7] })
})

test('by a context or a field, groups hold no card from outside the search', () => {
  cardGroupTypeStore.upsert({ id: 1, name: 'Stage', scope: 'card' })
  // Group 2 is archived and gets no list, so its card 2 counts as ungrouped.
  cardGroupStore.upsertMany([makeGroup(1), makeGroup(2, { is_archived: true })])
  cardModelStore.upsert({ id: 3, attributes: [{ id: 7, name: 'Paid', type: 'bool', model_id: 3 }] } as never)
  cardStore.upsertMany(
    [1, 2, 100].map((id) => ({
      ...holding(id, 'bool', id !== 2),
      model_id: 3,
      groups: [inGroup(id === 2 ? 2 : 1, 0)],
    })),
  )
  expect(show({ type: 'group_type', id: 1 }).lists()).toEqual({ 'Group 1': [1], ungrouped: [2] })
  expect(show({ type: 'attribute', id: 7 }).lists()).toEqual({ Yes: [1], No: [2], ungrouped: [] })
})

test('options build on those last told; they leave the groups alone, and another search does not', async () => {
  cardStore.upsertMany([makeCard(1), makeCard(2)])
  const { host, source, told, lists } = show({ type: 'projects' }, [workspaces.launch])
  const { levels } = source
  source.setOption('a', 1)
  source.setOption('b', 2)
  // The view has not changed in between, so `a` can only come from the options told before.
  expect(told.at(-1)).toEqual({ a: 1, b: 2 })

  host.view = { ...host.view, mode_options: { c: 3 } }
  // The source takes over the options of a new view in a watcher, which runs only with the next
  // tick.
  await nextTick()
  // `a` was never in the new view and is gone; `constructor` must not be found on the prototype of
  // the options.
  expect(['a', 'c', 'constructor'].map((name) => source.option(name))).toEqual([undefined, 3, undefined])
  expect(source.levels).toBe(levels)

  host.store = cardStore.scoped({ id: 2 })
  expect(lists()).toEqual({ Launch: [2], ungrouped: [] })
})
