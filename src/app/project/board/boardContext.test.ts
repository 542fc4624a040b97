/*
 * Checks against a test server how the open board chooses, changes and drops views, and how it
 * groups, filters and follows the address. The router works in memory and `connectivity` is a
 * plain object. Before each test the storage is emptied, and `go` ends the old screen, changes the
 * address and binds a fresh scope. Tests then call `boardContext`, wait with `settled` or
 * `vi.waitFor`, and compare the active view with the address and the stores.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { computed, effectScope } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { appEvents } from '@/app/common/appEvents'
import { replaceService, services } from '@/app/registry'
import { Screen } from '@/app/screen'
import type { ProjectMember, View } from '@/services/records'
import { as, post, url } from '../../../../server/testServer'
import { signIn } from '../fixtures'
import '../../project-views'
import { useBoardColumns } from '../../project-views/modes/useBoardColumns'
import '.'
import { makeBoardScope } from './boardScope'
import { useRenames } from './page/useRenames'
import { wayFromGone } from './page/wayFromGone'

const { boardContext, cardModelStore, cardStore, projectStoreLoader, viewStore } = services

const component = { render: () => null }
const router = createRouter({
  history: createMemoryHistory(),
  routes: [
    { name: 'project', path: '/p/:projectId', component },
    { name: 'project_board', path: '/p/:projectId/:cardRef', component },
  ],
})
replaceService('router', router)
const connectivity = { offline: false }
replaceService('connectivity', connectivity)

let saved: Record<string, string>
let page = new Screen()

/** As the page of the present address does. */
async function open() {
  page = new Screen()
  const { projectId, cardRef } = router.currentRoute.value.params
  // An address without a card gives `Number(undefined)`, which is NaN, and so null;
  // `/p/spring-launch/52` gives 52.
  const opened = await projectStoreLoader.loadBoard(String(projectId), Number(cardRef) || null)
  boardContext.bind(makeBoardScope({ screen: page, ...opened, editable: true }))
  await settled()
}

/** In several rounds: a busy machine may end one long wait before a row of short ones. */
async function settled() {
  for (let round = 0; round < 5; round++) await new Promise((resolve) => setTimeout(resolve, 6))
}

async function go(address: string) {
  page.end()
  await router.push(address)
  await open()
}

const address = () => router.currentRoute.value.fullPath
const named = (name: string): View => viewStore.query({ name }).first()!
const active = () => boardContext.getActiveView()!

beforeEach(async () => {
  page.end()
  saved = {}
  // Lives in `saved`, so that a view remembered in one test does not decide what the next one
  // opens. A missing key gives null, as in a browser.
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => saved[key] ?? null,
    setItem: (key: string, value: string) => (saved[key] = value),
  })
  await signIn('ada')
  await go('/p/spring-launch')
})

it('opens with the view of the address, the last one, the first one or a draft', async () => {
  expect(active()).toBe(named('Board'))
  const { id } = named('By team')
  await go(`/p/spring-launch?view=${id}`)
  expect(active()).toBe(named('By team'))
  // Opening `By team` by its address made it the remembered view. Without `view` in the address
  // the board opens it again and adds its id.
  await go('/p/spring-launch')
  expect([active().name, address()]).toEqual(['By team', `/p/spring-launch?view=${id}`])

  boardContext.setActiveView(named('Only the main board'))
  await go('/p/spring-launch/1')
  expect(active().name).toBe('Board')

  viewStore.removeAll({ project_id: boardContext.getProject().id })
  await settled()
  expect(active()).toMatchObject({ name: 'Unsaved view', mode: 'kanban', card_ref: 1 })
  expect(boardContext.getFirstGroupBy()?.groupType?.name).toBe('Status')
  await vi.waitFor(() => expect(address()).toBe('/p/spring-launch/1'))
})

it('keeps changes as a draft of the board, until another view is taken up', async () => {
  const board = named('Board')
  boardContext.getViewModeOptions().toggle('stretched')
  await settled()
  const draft = active()
  expect(draft).toMatchObject({ _draft: true, from_view_id: board.id, card_ref: 0 })
  expect(draft.mode_options).toMatchObject({ ...board.mode_options, stretched: true })
  // The draft needs `mode_options` of its own. If it shared the object with the saved view, the
  // option would show up here before anybody has saved.
  expect(board.mode_options).not.toHaveProperty('stretched')
  expect(address()).toBe('/p/spring-launch')

  // The same view on another board is as it was saved, and may be changed there as well.
  await go('/p/spring-launch/1')
  expect([active(), address()]).toEqual([board, `/p/spring-launch/1?view=${board.id}`])
  // Makes a second draft of the same view, on the board of card 1. The one left on the main board
  // must survive it, so drafts are told apart by view and board.
  boardContext.setFirstGroupBy(null)
  await go('/p/spring-launch')
  expect(active()).toBe(draft)
  expect(boardContext.getViewModeOptions().stretched).toBe(true)

  boardContext.setActiveView(named('By team'))
  expect(viewStore.exists(draft.id)).toBe(false)
  boardContext.setActiveView(board)
  expect(active()).toBe(board)
  expect(boardContext.getViewModeOptions().stretched).toBeUndefined()
})

it('keeps what was built on a dashboard while another view is looked at', async () => {
  const dashboard = named('How far are we?')
  boardContext.setActiveView(dashboard)
  // To look at a chart enlarged is no work: the dashboard goes on following what others save.
  const options = boardContext.getViewModeOptions()
  options.update(
    'widgets',
    options.widgets!.map((widget) => ({ ...widget, expanded: true })),
  )
  await settled()
  expect(active()).toMatchObject({ _draft: true })
  boardContext.setActiveView(named('Board'))
  boardContext.setActiveView(dashboard)
  expect(active()).toBe(dashboard)

  // A new title is work, while enlarged widgets alone were not. This draft outlasts the switch to
  // `Board` and is shown again with the dashboard.
  boardContext.getViewModeOptions().update('title', 'Week 1')
  await settled()
  boardContext.setActiveView(named('Board'))
  expect(active()).toBe(named('Board'))
  boardContext.setActiveView(dashboard)
  expect(active()).toMatchObject({ from_view_id: dashboard.id, mode_options: { title: 'Week 1' } })
})

it('shows the saved view again once nothing of a draft is left to save', async () => {
  const board = named('Board')
  boardContext.filter('lamp')
  await settled()
  expect(active()).toMatchObject({ _draft: true, filter: 'lamp' })
  boardContext.resetFilters()
  await settled()
  expect([active(), address()]).toEqual([board, `/p/spring-launch?view=${board.id}`])
  expect(boardContext.getDraftView(board)).toBeUndefined()

  boardContext.filter('lamp')
  boardContext.getViewModeOptions().toggle('stretched')
  // Takes back the filter but not `stretched`, so there is still something to save and the draft
  // stays.
  boardContext.resetFilters()
  await settled()
  expect(active()).toMatchObject({ _draft: true, filter: '' })
})

it('asks before found cards take the place of a dashboard that was never saved', async () => {
  viewStore.removeAll({ project_id: boardContext.getProject().id })
  await settled()
  boardContext.setViewMode('report')
  boardContext.getViewModeOptions().update('title', 'Figures')
  const ask = vi.spyOn(services.unsavedViewConflictDrop, 'toggle').mockReturnValue()
  boardContext.showFoundCards('lamp')
  expect(active()).toMatchObject({ mode: 'report', mode_options: { title: 'Figures' } })
  // The third argument is the step to run on consent; calling it here plays the user who agrees.
  // Until then the dashboard had to stay untouched.
  const overwrite = ask.mock.lastCall![2]
  overwrite()
  // Figures count the cards of all boards.
  const found = { mode: 'kanban', filter: 'lamp', card_ref: 0, include_descendants: true }
  expect(active()).toMatchObject({ _draft: true, ...found })
})

it('keeps in a draft what a small screen leaves out of the view', () => {
  const { group_by } = viewStore.update(named('By team'), { mode_options: { stretched: true } })
  boardContext.setActiveView(named('By team'))
  boardContext.withoutDraft(() => {
    boardContext.setSecondGroupBy(null)
    boardContext.getViewModeOptions().update({ stretched: false })
  })
  // From here on a draft must not take over what is merely left out. It gets `group_by` and
  // `stretched: true` from the saved view, although the board shows no lanes and `stretched:
  // false`, and `showProgress` from the toggle.
  boardContext.top().isReduced = true
  boardContext.getViewModeOptions().toggle('showProgress')
  expect(active()).toMatchObject({
    _draft: true,
    group_by,
    mode_options: { stretched: true, showProgress: true },
  })
})

it('follows a view that somebody else saves, but not in a draft of it', async () => {
  const mode = () => boardContext.getViewMode()?.name
  viewStore.update(named('Board'), { mode: 'list', filter: 'lamp' })
  await settled()
  expect([active(), mode(), boardContext.getSearch().query]).toEqual([named('Board'), 'list', 'lamp'])

  boardContext.filter('the')
  // The draft has to exist before the saved view changes again; until then the board would follow
  // that view to `table`.
  await vi.waitFor(() => expect(active()._draft).toBe(true))
  viewStore.update(named('Board'), { mode: 'table' })
  await settled()
  expect([mode(), boardContext.getSearch().query]).toEqual(['list', 'the'])
})

it('drops the changes of a view that is left for one of another board', async () => {
  boardContext.getViewModeOptions().toggle('stretched')
  const draft = active()
  const view = viewStore.update(named('By team'), { card_ref: 1 })
  boardContext.setActiveView(view, true)
  await vi.waitFor(() => expect(address()).toBe(`/p/spring-launch/1?view=${view.id}`))
  expect(viewStore.exists(draft.id)).toBe(false)
})

it('lets calls that come too late change nothing', async () => {
  // `options` and `late` are got while the first page is open and stay bound to it, whatever board
  // is open when they are used.
  const options = boardContext.getViewModeOptions()
  const late = boardContext.guard(() => boardContext.setFirstGroupBy(null))
  const drafts = () => viewStore.query({ _draft: true }).length
  const before = drafts()
  page.end()
  boardContext.setActiveView(named('By team'))
  boardContext.setFirstGroupBy(null)
  boardContext.toggleIncludeArchived()
  boardContext.filter('lamp')
  boardContext.resetFilters()
  expect(boardContext.getProject().slug).toBe('spring-launch')

  await go('/p/spring-launch/1')
  // Now another board is open. Calls that looked up the present board would make a draft of its
  // view, and the count would rise.
  options.toggle('stretched')
  late()
  expect([active().name, drafts()]).toEqual(['Board', before])
})

it('follows steps back and forward without getting in their way', async () => {
  const visited = ['Board', 'By team', 'Who does what'].map(named)
  for (const view of visited) {
    boardContext.setActiveView(view)
    await settled()
  }
  boardContext.setSecondGroupBy({ type: 'group_type' })
  await settled()
  const draft = active()
  // The draft took over the history entry of `Who does what`, so the entries are Board, By team
  // and the draft. From the last one, -1 leads to By team, -1 to Board, +1 to By team and +1 to
  // the draft, whose address names no view. Had the draft added an entry, the first step back
  // would end on `Who does what`.
  const steps: [number, View, string][] = [
    [-1, visited[1], `?view=${visited[1].id}`],
    [-1, visited[0], `?view=${visited[0].id}`],
    [1, visited[1], `?view=${visited[1].id}`],
    [1, draft, ''],
  ]
  for (const [step, expected, query] of steps) {
    router.go(step)
    await settled()
    expect(active()).toBe(expected)
    expect(address()).toBe(`/p/spring-launch${query}`)
  }
})

it('goes to the board of a view, and never in the way of somebody who leaves', async () => {
  const view = viewStore.update(named('By team'), { card_ref: 1 })
  boardContext.setActiveView(view)
  await settled()
  expect(address()).toBe(`/p/spring-launch/1?view=${view.id}`)

  await go('/p/spring-launch')
  const off = router.beforeResolve(() => new Promise((resolve) => setTimeout(resolve, 20)))
  const leaving = router.push('/p/support-desk')
  await settled()
  // No new board was bound for the other address, so the old one is still there to call. It must
  // not write its own address over the one the user went to.
  boardContext.setActiveView(named('Everything'))
  await leaving
  off()
  expect(address()).toBe('/p/support-desk')
})

it('is grouped again by a context that is switched off and on', async () => {
  const { cardGroupTypeStore } = services
  const quarter = cardGroupTypeStore.query({ name: 'Quarter' }).first()!
  const grouping = () => boardContext.getFirstGroupBy()!.groupType?.name
  boardContext.setFirstGroupBy({ type: 'group_type', id: quarter.id })
  const record = { ...quarter }
  const switchOffAndOn = async (between = () => {}) => {
    cardGroupTypeStore.removeById(quarter.id)
    await settled()
    // While the context is gone the position stays without a group type and does not move on to
    // Status, so that it can be filled again later.
    expect(grouping()).toBeUndefined()
    between()
    cardGroupTypeStore.insert({ ...record })
    await settled()
  }
  await switchOffAndOn()
  expect(grouping()).toBe('Quarter')
  // A choice made in the meantime stands: the returning context must not push it aside.
  // `group_type` without an id gives Status here.
  await switchOffAndOn(() => boardContext.setFirstGroupBy({ type: 'group_type' }))
  expect(grouping()).toBe('Status')
})

it('is called by the new name of a context as soon as it has one', () => {
  const { cardGroupTypeStore } = services
  // A `computed` runs again only when something reactive that it has read changes, so the second
  // check also shows that `getName` reads the name reactively.
  const name = computed(() => boardContext.getFirstGroupBy()!.getName())
  expect(name.value).toBe('column')
  cardGroupTypeStore.update(cardGroupTypeStore.query({ name: 'Status' }).first()!, { singular_name: 'stage' })
  expect(name.value).toBe('stage')
})

it('asks the server for what the filter finds, and keeps that when the server refuses', async () => {
  const cards = () => boardContext.getCardStore().query()
  await cardStore.loader().loadAllCardsOf(boardContext.getProject())
  const all = cards().length
  const found = () => cards().filter((card) => boardContext.matchCard(card)).length
  const search = boardContext.getSearch()
  const answered = vi.fn()
  search.on(answered, false)
  // Three filters in quick succession bring one answer, and the draft holds the last text.
  for (const query of ['lamp', 'lam', 'the']) boardContext.filter(query)
  await vi.waitFor(() => expect(answered).toHaveBeenCalled())
  const some = found()
  expect(some).toBeGreaterThan(0)
  expect(some).toBeLessThan(all)
  expect(answered).toHaveBeenCalledTimes(1)
  expect(active()).toMatchObject({ _draft: true, filter: 'the' })

  // The server refuses this text. The matches found for `the` stay, so the cards do not vanish
  // while a filter is half typed.
  boardContext.filter('#{')
  await vi.waitFor(() => expect(boardContext.top().searchError).toBeTruthy())
  expect(found()).toBe(some)

  // A view that brings a filter is not changed by it.
  boardContext.setActiveView(named('Who does what'))
  expect(found()).toBe(all)
  const lamps = viewStore.update(named('By team'), { filter: 'lamp' })
  boardContext.setActiveView(lamps)
  await vi.waitFor(() => expect(answered).toHaveBeenCalledTimes(4))
  expect(active()).toBe(lamps)
  expect(found()).toBeLessThan(all)
  // Here a view brings the refused text. The matches for `lamp` belong to the view before and are
  // not kept, so no card passes until `lamps` is taken up again.
  const refused = viewStore.update(named('Who does what'), { filter: '#{' })
  boardContext.setActiveView(refused)
  await vi.waitFor(() => expect(found()).toBe(0))
  boardContext.setActiveView(lamps)
  await vi.waitFor(() => expect(found()).toBeGreaterThan(0))

  const archived = () => cards().filter((card) => card.is_archived && boardContext.matchCard(card)).length
  boardContext.toggleIncludeArchived(true)
  await vi.waitFor(() => expect(archived()).toBe(1))
})

it('shows no card as a match while nobody could say what matches, and asks again', async () => {
  await cardStore.loader().loadAllCardsOf(boardContext.getProject())
  const found = () =>
    boardContext
      .getCardStore()
      .query()
      .filter((card) => boardContext.matchCard(card)).length
  // Makes the search fail with 502 until `recover` deletes the rule. That sets `searchFailed`,
  // unlike a refused filter, which sets `searchError`.
  await post('/test/rules', { path: 'only_ids', status: 502 })
  boardContext.filter('lamp')
  await vi.waitFor(() => expect(boardContext.top().searchFailed).toBe(true))
  await vi.waitFor(() => expect(found()).toBe(0))

  const recover = async () => {
    await fetch(`${url}/test/rules`, { method: 'DELETE' })
    appEvents.emit('connectivityChanged', true)
    await vi.waitFor(() => expect(found()).toBeGreaterThan(0))
    expect(boardContext.top().searchFailed).toBe(false)
  }
  await recover()

  // What was found before was given up with the filter.
  boardContext.resetFilters()
  await post('/test/rules', { path: 'only_ids', status: 502 })
  boardContext.filter('lamp')
  await vi.waitFor(() => expect(boardContext.top().searchFailed).toBe(true))
  await vi.waitFor(() => expect(found()).toBe(0))
  await recover()

  boardContext.resetFilters()
  boardContext.filter('#{')
  await vi.waitFor(() => expect(found()).toBe(0))
})

// A column is hidden only where the query plainly rules it out. With `not` or `or` as operators
// all columns stay, but inside a quoted value these are plain text, so `"now or not at all"` still
// leaves Done alone. Case does not matter, and two tags of one context keep both columns:
// `#Status:{in Progress} #status:Done` gives In progress and Done.
it.each([
  ['#{In progress}', ['In progress']],
  ['#Status:{in Progress} #status:Done', ['In progress', 'Done']],
  ['#Status:Done not #Urgent', 'all'],
  ['(not #Status:Done)', 'all'],
  ['#Status:Done or @ben', 'all'],
  ['#Status:{Done} {Notes}="now or not at all"', ['Done']],
  ['#Nothing:Done', 'all'],
  ['lamp', 'all'],
  // The board isn't grouped by it, so any column may hold such cards.
  ['#{Design}', 'all'],
])('hides the columns that %s rules out', (query, expected) => {
  const groups = boardContext.getFirstGroupBy()!.store.query().sortBy('position')
  boardContext.filter(query)
  // Read right after `filter`, without waiting: columns are judged by the text of the query and
  // not by the server's answer.
  const visible = groups.filter((group) => boardContext.matchGroup(group)).pluck('title')
  expect(visible).toEqual(expected === 'all' ? groups.pluck('title') : expected)
})

it('hides no column without a connection, where it cannot hide cards either', () => {
  const groups = boardContext.getFirstGroupBy()!.store.query().toArray()
  const hidden = () => groups.filter((group) => !boardContext.matchGroup(group))
  boardContext.filter(`#{${groups[0].title}}`)
  // Shows first that this filter does hide columns with a connection; otherwise the empty list
  // below would prove nothing.
  expect(hidden()).not.toEqual([])
  connectivity.offline = true
  // `connectivity` is shared by the tests, and this sets it back even when the last check fails.
  onTestFinished(() => void (connectivity.offline = false))
  expect(hidden()).toEqual([])
})

it('leads from a sub-board that is gone to the next board above it', async () => {
  await go('/p/spring-launch/52')
  const scope = boardContext.top()
  await services.cardStoreLoader.loadAllCardsOf(scope.project)
  expect(wayFromGone(scope)).toBeUndefined()
  cardStore.remove(scope.board)
  expect(wayFromGone(scope)).toMatchObject({ params: { cardRef: 50 } })
  // With card 50 in another project, no board above 52 is left in this workspace, so the way leads
  // to the workspace itself.
  cardStore.update(cardStore.get(scope.board.parent_id!), { project_id: 2 })
  expect(wayFromGone(scope)).toMatchObject({ name: 'project' })
})

it.each(['To do', 'Engineering'])(
  'does nothing in %s to cards without a place on the board',
  async (title) => {
    const board = boardContext.getBoard()
    await services.cardStoreLoader.loadChildrenOf(board)
    boardContext.setActiveView(named('By team'))
    const group = boardContext.getGroupBy()!.flatMap(({ store }) => store.query({ title }).toArray())[0]
    const listed = () => cardStore.scopedByParentAndGroup(board, group, false).query().pluck('id')
    const [alone, ...others] = listed()
    // Leaves this card just the one group, so on the other axis of columns and lanes it belongs
    // nowhere.
    cardStore.updateById(alone, { groups: (groups) => groups.filter(({ id }) => id === group.id) })
    const archived = () => services.cardActions.batchOfBoard(board, group)('archive')
    expect(await archived()).not.toHaveProperty('card_ids')
    // Before the toggle the batch names no card ids. After it `alone` has no place on the board,
    // so the batch has to list the cards it means, and `alone` is not among them.
    boardContext.getViewModeOptions().toggle('showUngroupedCards')
    expect(await archived()).toMatchObject({ card_ids: others })
  },
)

it('shows the cards of a member who has left among those of nobody', async () => {
  const { projectMemberStore } = services
  const project = boardContext.getProject()
  await Promise.all([
    services.cardStoreLoader.loadChildrenOf(boardContext.getBoard()),
    projectMemberStore.loader().loadForProject(project.id),
  ])
  const [{ id }] = boardContext.getModelStore().getAttributesFromModels({ type: 'members' })
  boardContext.setFirstGroupBy({ type: 'attribute', id })
  const ungrouped = () => boardContext.getFirstGroupBy()!.ungroupedCardsStore.query().length
  const before = ungrouped()
  const isBen = ({ user }: ProjectMember) => user?.username === 'ben'
  // The cards still name the member, but without a record for him there is no group to hold them.
  // Those that were only his have to turn up as ungrouped, or they would be missing from the
  // board.
  projectMemberStore.removeMany(projectMemberStore.query().toArray().filter(isBen))
  await settled()
  expect(ungrouped()).toBeGreaterThan(before)
})

it.each([
  ['columns', [{ type: 'group_type', id: 999 }, { type: 'group_type' }]],
  ['lanes', [{ type: 'group_type' }, { type: 'attribute', id: 99999 }]],
] as const)('shows no context twice in place of %s that are gone', (_gone, specs) => {
  // A context that is gone is replaced by Status. In the first case the columns fall back to it
  // and the lanes ask for it too; in the second the lanes fall back to what the columns already
  // have. Either way the second position becomes `nothing`.
  boardContext.setGroupBy(specs)
  expect(boardContext.getGroupBy()!.map(({ type }) => type)).toEqual(['group_type', 'nothing'])
})

it('groups by what is there', () => {
  const fields = boardContext.getModelStore().getAttributesFromModels()
  const fieldOf = (type: string) => fields.find((field) => field.type === type)!.id
  // Each row holds the grouping asked for, then the expected type, group type name and
  // `oneGroupPerCard`. An id that does not exist falls back to Status, while a date field, which
  // exists but cannot group, gives `nothing`. A card may have several members, hence the one
  // false.
  const specs: [object | null, string, string, boolean][] = [
    [{ type: 'group_type' }, 'group_type', 'Status', true],
    [{ type: 'group_type', id: 999 }, 'group_type', 'Status', true],
    [{ type: 'attribute', id: 99999 }, 'group_type', 'Status', true],
    [{ type: 'attribute', id: fieldOf('members') }, 'attribute', '', false],
    [{ type: 'attribute', id: fieldOf('bool') }, 'attribute', '', true],
    [{ type: 'attribute', id: fieldOf('date') }, 'nothing', '', true],
    [null, 'nothing', '', true],
  ]
  for (const [spec, type, groupType, oneGroupPerCard] of specs) {
    boardContext.setFirstGroupBy(spec)
    const position = boardContext.getFirstGroupBy()!
    // A soft check lets the loop go on after a failure, and the message tells which grouping
    // failed.
    expect.soft(position, JSON.stringify(spec)).toMatchObject({ type, oneGroupPerCard })
    expect.soft(position.groupType?.name ?? '').toBe(groupType)
  }
})

it.each([
  { whose: 'own', list: undefined },
  { whose: 'own', list: ['Cost', '__ref__'] },
  { whose: "colleague's", list: ['Cost', '__ref__'] },
])(
  'keeps the place and the width of a column after an $whose renaming, from $list',
  async ({ whose, list }) => {
    boardContext.setActiveView(named('Everything'))
    await settled()
    const options = boardContext.getViewModeOptions()
    // Set without a draft, so that a draft found at the end can come only from the renaming.
    boardContext.withoutDraft(() => options.update({ visible_attributes: list, columnWidths: { Cost: 200 } }))
    const screen = effectScope()
    onTestFinished(() => screen.stop())
    screen.run(() => useRenames(() => boardContext.top()))
    const { shown } = screen.run(useBoardColumns)!
    const place = shown.value.findIndex(({ name }) => name === 'Cost')
    const { id, model_id } = boardContext.getModelStore().getAttributesFromModels({ name: 'Cost' })[0]
    // The event marks the renaming as the user's own and has to come before the store changes.
    // Without it the same change counts as a colleague's: place and width move along, but no draft
    // is made.
    if (whose === 'own') appEvents.emit('tableColumnsRenamed', 'Price', 'Cost')
    cardModelStore.updateAttribute(cardModelStore.get(model_id!), { id, name: 'Price' })
    await settled()
    expect(shown.value.findIndex(({ name }) => name === 'Price')).toBe(place)
    expect(options.get('columnWidths')).toEqual({ Price: 200 })
    expect(!!active()._draft).toBe(whose === 'own')
  },
)

// The names are given one after the other. In the second row the field bears the name of another
// field for a while, and the filter must still come back to `{Cost}` and not get stuck on that
// other field.
it.each([
  ['another name', ['Budget'], '{Budget}>1000 or type="Vendor"'],
  ['a taken one and its own again', ['Due date', 'Cost'], '{Cost}>1000 or type="Vendor"'],
])(
  'shows the same in an unsaved view after a colleague gave a type another name and a field %s, and takes that for no new version',
  async (_how, names, filter) => {
    boardContext.setActiveView(named('Everything'))
    boardContext.filter('{Cost}>1000 or type="Supplier"')
    const screen = effectScope()
    onTestFinished(() => screen.stop())
    screen.run(() => useRenames(() => boardContext.top()))
    const { id } = boardContext.getModelStore().getAttributesFromModels({ name: 'Cost' })[0]
    const [ada, ben] = await Promise.all([as('ada'), as('ben')])
    const supplier = cardModelStore.query({ name: 'Supplier' }).first()!
    await ada(`/models/${supplier.id}`, { method: 'PUT', body: { name: 'Vendor' } })
    for (const name of names) {
      await ben(`/projects/spring-launch/attributes/${id}`, { method: 'PUT', body: { name } })
      // Loaded in each round, so that the board gets to see `Due date` before `Cost` comes back. A
      // single load at the end would show it no change of the field.
      await projectStoreLoader.loadBoard('spring-launch')
      await settled()
    }
    expect(active()).toMatchObject({ _draft: true, filter })
    expect(viewStore.isOvertaken(active())).toBe(false)
  },
)
