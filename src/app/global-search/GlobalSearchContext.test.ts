/*
 * Drives a `GlobalSearchContext` whose searches are answered by hand. Each search is put into
 * `searches` and stays open until the test resolves or rejects it, in whatever order it likes,
 * which is how overtaken and failing searches are played through. The services for focus, grouping
 * choices and group titles are fakes that need no server. Each test begins with one saved view and
 * a new context.
 */
import 'fake-indexeddb/auto'
import { beforeEach, expect, test, vi } from 'vitest'
import '@/app/cross-project-views/testWorkspaces'
import { makeCard } from '@/app/card/store/fixtures'
import type { GroupByChoice } from '@/app/cross-project-views/groupByList'
import { replaceService, services } from '@/app/registry'
import type { Card, View } from '@/services/records'
import { GlobalSearchContext } from './GlobalSearchContext'

const { cardStore, viewStore } = services
// An emptied store would read the drafts of the test before from the device.
viewStore.enableLocalStorage = false
/**
 * A timeout runs only after the promise callbacks already waiting, so what follows from an answer
 * has been done by then.
 */
const settled = () => new Promise((done) => setTimeout(done))

let context: GlobalSearchContext
/**
 * In the order in which they were asked; a test refers to a search by its index here.
 */
let searches: { query: string; resolve: (cards: Card[]) => void; reject: (failure: Error) => void }[]
let choices: GroupByChoice[]

beforeEach(() => {
  searches = []
  choices = []
  const search = (query: string) =>
    new Promise((resolve, reject) => searches.push({ query, resolve, reject }))
  vi.spyOn(cardStore, 'loader').mockReturnValue({ search } as never)
  replaceService('appContext', { focus: null })
  // `choices` is read at the call, so a test can still fill it after this setup.
  replaceService('cardsViewGroupByListGenerator', { generateFromFilter: () => Promise.resolve(choices) })
  // Every grouping has a single group, named after it: by Stage it is 'A Stage'.
  const prepare = ({ group_by }: { group_by: string }) => ({
    get: (done: (titles: string[]) => void) => done([`A ${group_by}`]),
  })
  replaceService('searchService', { list_group_by_groups: { prepare } } as never)
  viewStore.clear()
  viewStore.upsert({
    id: 1,
    name: 'Saved',
    mode: 'list',
    filter: 'old',
    filter_scopes: [['org', 5]],
    mode_options: { a: 1 },
  })
  context = new GlobalSearchContext()
})

/** Answers the search with this number by the card of that number. */
async function answer(number: number): Promise<void> {
  // Card 12 can only come from search 2, so the cards shown tell which search was taken.
  searches[number].resolve([cardStore.upsert(makeCard(number + 10))])
  await settled()
}
const shown = () => [context.activeView?.filter, context.cardStore?.query().pluck('id')]
const drafts = () => viewStore.query({ _draft: true }).toArray()

/**
 * Uses up search 0. In tests that begin with this, the next search has the number 1.
 */
async function openSaved(): Promise<void> {
  context.setViewFromId(1)
  await answer(0)
}

test('a search that was overtaken leaves nothing, whether it answers or fails', async () => {
  const events = vi.fn()
  for (const name of ['searchResolved', 'searchRejected', 'activeViewChanged'] as const)
    context.on(name, () => void events(name))
  for (const query of ['one', 'two', 'three']) context.setFilter(query)
  // 'one' was overtaken by two others, so its answer neither ends the search nor sets a view.
  await answer(0)
  expect([context.isSearching, context.activeView]).toEqual([true, null])
  await answer(2)
  searches[1].reject(new Error('Too late'))
  await settled()
  expect(shown()).toEqual(['three', [12]])
  // One search came through, so each event is told once, and the late failure of 'two' not at all.
  expect(events.mock.calls.flat()).toEqual(['searchResolved', 'activeViewChanged'])
})

test('changes made while a search runs add up in one draft, and search no more than they must', async () => {
  await openSaved()
  // The filter is what it was, so there is neither a draft nor another search.
  context.setFilter('old')
  expect(drafts()).toEqual([])

  context.setFilter('new')
  // Grouping alone does not search again, as the query stays the same. The refresh does, which
  // makes search 1 outdated although it asked for 'new' too.
  context.setGroupBy([{ type: 'name', id: 'Stage' }])
  context.refreshCards()
  await answer(1)
  expect(shown()).toEqual(['old', [10]])
  await answer(2)
  expect(shown()).toEqual(['new', [12]])
  expect(searches.map(({ query }) => query)).toEqual(['old', 'new', 'new'])
  expect(context.groupByGroups).toEqual([[{ title: 'A Stage' }]])
  // One draft holds it all, including the scopes and options taken over from the saved view.
  expect(drafts()).toMatchObject([
    { from_view_id: 1, filter: 'new', filter_scopes: [['org', 5]], mode_options: { a: 1 } },
  ])
})

test('a change that is taken back leaves the saved view', async () => {
  await openSaved()
  context.setFilter('new')
  await answer(1)
  // The old filter makes the draft equal to its view again. Once the answer is there, the view
  // itself is shown and the draft is gone.
  context.setFilter('old')
  await answer(2)
  expect([context.activeView?.id, drafts()]).toEqual([1, []])
})

test('the changes of a dashboard are taken up again, unless the user comes from them', () => {
  viewStore.upsert({ id: 2, name: 'Figures', mode: 'report', mode_options: { widgets: [] } })
  const open = () => {
    context.setViewFromId(2)
    return context.activeView?.mode_options
  }
  open()
  context.setOptions({ title: 'Changed' })
  // Opened while its draft is shown, the dashboard appears as saved. The draft is kept
  // nevertheless, as it is taken up again after the reset.
  expect(open()).toEqual({ widgets: [] })
  context.reset()
  expect(open()).toEqual({ title: 'Changed' })
})

test('going back to the shown query drops the search in between', async () => {
  await openSaved()
  context.setFilter('new')
  context.setViewFromId(1)
  // Going back has started search 2 for 'old'. The answer to 'new' arrives after it and is
  // ignored.
  await answer(2)
  await answer(1)
  expect([...shown(), context.isSearching]).toEqual(['old', [12], false])
})

// In the first row only Stage has two different types; Sprint has the same one twice. In the
// second no name has two different ones, and the first in the list is taken.
test.each<[Record<string, string[]>, string]>([
  [
    { Size: ['size'], Team: ['context'], Stage: ['context', 'choice'], Sprint: ['context', 'context'] },
    'Stage',
  ],
  [{ Size: ['size'], Owner: ['members', 'members'] }, 'Size'],
])('of %j, an ungrouped kanban takes %s, and drops the options of the list', async (types, id) => {
  choices = Object.entries(types).map(([id, types]) => ({ type: 'name', id, types }))
  await openSaved()
  context.setViewMode({ name: 'kanban' })
  await settled()
  // The option `a` of the saved list is gone, both from the view shown and from the draft.
  const expected: Partial<View> = {
    group_by: { type: 'name', id },
    mode_options: { showUngroupedCards: true },
  }
  for (const { group_by, mode_options } of [context.activeView!, drafts()[0]])
    expect({ group_by, mode_options }).toEqual(expected)
  expect(context.groupByGroups[0]).toEqual([{ title: `A ${id}` }])
})

test('a failed search and a blank one show no cards; only the first has a reason', async () => {
  await openSaved()
  context.setFilter('wrong')
  searches[1].reject(new Error('No'))
  await settled()
  // The filter that failed is shown with its reason, but there is no card store, not even that of
  // the search before.
  expect([...shown(), context.failure]).toEqual(['wrong', undefined, new Error('No')])
  context.setFilter('  ')
  await settled()
  // The blank query was never sent: there are still only the searches for 'old' and 'wrong'.
  expect([searches.length, context.failure, context.isSearching]).toEqual([2, undefined, false])
})

test('back in connection, it searches again only for what could not be had', async () => {
  await openSaved()
  // Everything has been loaded, so there is nothing to catch up on.
  context.catchUp()
  expect(searches).toHaveLength(1)

  // Without its request for groups, the service cannot deliver the titles. That alone makes the
  // next `catchUp` search again, and the failure of that search the one after.
  replaceService('searchService', {})
  context.setGroupBy([{ type: 'name', id: 'Stage' }])
  await settled()
  context.catchUp()
  searches[1].reject(new Error('No'))
  await settled()
  context.catchUp()
  await answer(2)
  expect(shown()).toEqual(['old', [12]])
})

test('an unknown view leads to a draft in the present focus; deleting resets, saving does not', async () => {
  replaceService('appContext', { focus: 'org', org: { id: 3 } as never })
  context.setViewFromId('gone')
  await settled()
  expect(context.activeView).toMatchObject({ _draft: true, mode: 'list', filter_scopes: [['org', 3]] })
  // A draft removed because it was saved leaves the context active. Removing the saved view below,
  // without that reason, empties it.
  viewStore.remove(drafts()[0], 'saveDraft')
  expect(context.isActive()).toBe(true)

  await openSaved()
  viewStore.remove(viewStore.get(1))
  expect(shown()).toEqual([undefined, undefined])
})
