/*
 * Tests the menus of views, filters, grouping, log categories, fields and workspaces through the
 * service registry, without drawing them. Before each test a fresh screen is bound to the
 * `spring-launch` board; the helpers then reduce a menu to its visible rows and call their actions
 * directly. Stores, services and the server are shared between the tests. Some actions finish
 * later than the call that starts them, which is why their effects are awaited with waitFor.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import '@/app/cardModules'
import { optionsMenu } from '@/app/attributes/widget/optionsMenu'
import { acceptWrites, refuseWrites } from '@/app/card/cardActions/testClient'
import { ModelAttributeGroup } from '@/app/card-models/ModelAttributeGroup'
import type { MenuItemSpec, MenuSpec } from '@/app/common/menu'
import { Dismissed } from '@/app/common/modal'
import '@/app/project-roles'
import { exportColumns } from '@/app/project-settings/export/exportColumns'
import { replaceService, services } from '@/app/registry'
import { Screen } from '@/app/screen'
import type { Id, View } from '@/services/records'
import { signIn } from '../../fixtures'
import '..'
import { as } from '../../../../../server/testServer'
import { makeBoardScope } from '../boardScope'

const { boardContext, projectStoreLoader, viewMenuFactory, viewStore } = services

/**
 * The router demands a component for each route, but nothing is rendered here.
 */
const component = { render: () => null }
const router = createRouter({
  history: createMemoryHistory(),
  routes: [
    { name: 'project', path: '/p/:projectId', component },
    { name: 'search', path: '/search', component },
  ],
})
// With the history in memory, a test can read from the current route where an action has led.
replaceService('router', router)
replaceService('connectivity', { offline: false })
replaceService('currentUser', { isAuthenticated: () => true })
/**
 * A spy as the global error handler lets a test count how often a failure is reported.
 */
const alerts = vi.fn()
services.tarselServiceFactory.registerGlobalErrorHandler(alerts)

let page: Screen

beforeEach(async () => {
  // The screen of the previous test ends before the next board is bound to a new one. Before the
  // first test there is none.
  page?.end()
  page = new Screen()
  await signIn('ada')
  await router.push('/p/spring-launch')
  const opened = await projectStoreLoader.loadBoard('spring-launch', null)
  boardContext.bind(makeBoardScope({ screen: page, ...opened, editable: true, withLocalStorage: false }))
})
// A test that fails while writes are refused would otherwise break the tests after it.
afterEach(acceptWrites)

type Item = Exclude<MenuItemSpec, string>

/** The rows that a menu shows. */
function rows(config: MenuSpec['config'] | (() => MenuItemSpec[]) | undefined): Item[] {
  // A config can be a list, a function, or a function that returns another one, so it is called
  // until a list comes out. Separators, which are plain strings, and rows whose `enabled` says no
  // are dropped. An undefined config throws.
  if (typeof config === 'function') return rows(config())
  return (config as Item[]).filter(
    (item) => typeof item !== 'string' && (!item.enabled || item.enabled(item, {})),
  )
}
const labels = (items: Item[]) => items.flatMap(({ label }) => label ?? [])
const row = (items: Item[], label: string) => items.find((item) => item.label === label)!
const choose = (item: { action?: unknown }) => (item.action as () => unknown)()
const submit = (items: Item[], text: string) =>
  (items.find(({ input }) => input)!.submit as (text: string) => void)(text)

/**
 * Despite its type this gives undefined when no view has the name, which the test for deleting a
 * view relies on.
 */
const named = (name: string): View => viewStore.query({ name }).first()!
const active = () => boardContext.getActiveView()!
const menuOf = (view: View) => rows(viewMenuFactory.get(view).config)

it('offers only filters that the server understands, and joins them so that all must hold', async () => {
  services.cardStateStore.insert({ id: 'in_progress', label: 'In progress' })
  const terms: string[] = []
  // Descends into rows that have nested items and chooses each other row that has an action, so
  // that the terms they add are collected.
  const walk = (items: Item[]): void =>
    items.forEach((item) => (item.items ? walk(rows(item.items)) : item.action && choose(item)))
  const { cardFilterMenuFactory, boardFilterMenuFactory, projectsService } = services
  const project = boardContext.getProject()
  walk(
    rows(
      cardFilterMenuFactory.getExpandableItems(project, boardContext.getBoard(), (term) => terms.push(term)),
    ),
  )
  expect(terms).toEqual(
    expect.arrayContaining(['#{Status}:{To do}', 'not #{Status}:*', '{type}=empty', '{state}=in_progress']),
  )
  // The server has to parse each term on its own; a request that it rejects fails the test.
  for (const filter of terms) {
    await projectsService.list_cards.prepare({ project_id: project.id, filter, only_ids: true }).get()
  }

  boardContext.filter('box')
  const [involved] = rows(row(rows(boardFilterMenuFactory.getItems()), 'For me').submenu)
  choose(involved)
  // The term is added behind `box` with a space. It brings its own parentheses, which keep its
  // `or` from reaching beyond the term.
  expect([boardContext.getSearch().query, involved.resetAfterAction]).toEqual([
    'box (@me or mentions?(@me))',
    true,
  ])
})

it('offers to filter by "Archived" only where archived cards show', () => {
  const general = () => labels(rows(services.cardFilterMenuFactory.getItems(null, null, () => {})))
  expect(general()).toEqual(['For me', 'Type', 'State', 'Has shareable link'])
  // Ending the screen is all that changes between the two calls, and it alone brings the row for
  // archived cards.
  page.end()
  expect(general()).toContain('Archived')
})

it('keeps a draft until the server has it', async () => {
  // Changing an option of a saved view puts a draft in its place as the active view.
  boardContext.getViewModeOptions().update('showProgress', true)
  const draft = active()
  const overwrite = () => choose(row(menuOf(draft), 'Overwrite Board for everybody'))
  await refuseWrites()
  await expect(overwrite()).rejects.toThrow('Not now')
  expect(alerts).toHaveBeenCalledOnce()
  // The refused write is reported once and the draft stays active, so the user's change is not
  // lost.
  expect(active()).toBe(draft)

  await acceptWrites()
  await overwrite()
  expect(active()).toBe(named('Board'))
  // The saved view has taken over the option, and the draft that carried it is gone from the
  // store.
  expect([active().mode_options.showProgress, viewStore.exists(draft.id)]).toEqual([true, false])
  // It is still the view of all boards.
  expect(active().card_ref).toBeNull()
})

it('asks once before it replaces what somebody else has saved unheard', async () => {
  boardContext.getViewModeOptions().update('showProgress', true)
  const overwrite = () => choose(row(menuOf(active()), 'Overwrite Board for everybody'))
  const ben = await as('ben')
  const path = `/views/${named('Board').id}`
  const stored = async () => ((await ben(path)).data as View).filter
  // Ben's change goes straight to the server, so the copy of the view in this client's store is
  // out of date.
  await ben(path, { method: 'PUT', body: { filter: 'lamp' } })
  // Only the first question is dismissed. The second attempt has to succeed without another one,
  // which the count at the end confirms.
  const confirm = vi.spyOn(services.swalService, 'confirm').mockRejectedValueOnce(new Dismissed('cancel'))

  await expect(overwrite()).rejects.toThrow(Dismissed)
  // After the dismissal both sides are untouched: `lamp` is still on the server and the draft is
  // still active.
  expect([await stored(), active()._draft]).toEqual(['lamp', true])
  await overwrite()
  expect([await stored(), active()]).toEqual(['', named('Board')])
  expect(confirm).toHaveBeenCalledOnce()
})

it('proposes a name for a draft whose view is gone', async () => {
  boardContext.setActiveView(named('Only the main board'))
  boardContext.getViewModeOptions().update('wide', true)
  // The view leaves the store while its draft remains active, so there is nothing left to
  // overwrite and a name is needed.
  viewStore.remove(named('Only the main board'))
  // Drafts are not counted. With two saved list views the proposed name is `List view 3`.
  const lists = boardContext.getViewStore().query({ mode: 'list', _draft: (draft) => !draft })
  const items = menuOf(active())
  expect(items[1].defaultValue).toBe(`List view ${lists.toArray().length + 1}`)
  submit(items, 'Mine')
  await vi.waitFor(() => expect(active()).toMatchObject({ name: 'Mine', is_public: false, mode: 'list' }))
})

it('deletes a view without taking the board from the one that it shows', async () => {
  boardContext.setActiveView(named('By team'))
  boardContext.getViewModeOptions().update('showProgress', true)
  const draft = active()
  // The last argument is the callback that deletes. Calling it at once plays a user who agrees.
  vi.spyOn(services.swalService, 'confirmDelete').mockImplementationOnce((...given: unknown[]) => {
    ;(given.at(-1) as () => void)()
    return Promise.resolve()
  })
  choose(row(menuOf(named('Only the main board')), 'Delete'))
  await vi.waitFor(() => expect(named('Only the main board')).toBeUndefined())
  // The draft belongs to `By team`, so deleting another view must not change what is active.
  expect(active()).toBe(draft)
})

it('lets who may not manage views only make private ones', () => {
  boardContext.getProject().user_permissions = []
  expect(labels(menuOf(named('Board')))).not.toContain('Delete')
  boardContext.getViewModeOptions().update('showProgress', true)
  // Without any permission a user can still drop the draft or keep it privately, but is offered
  // nothing that changes a view for others.
  expect(labels(menuOf(active()))).toEqual(['Discard changes', 'Save as new private view'])
})

it('exports of a table what it shows', () => {
  const open = vi.spyOn(services.projectExportModal, 'open').mockReturnValue(undefined as never)
  const project = boardContext.getProject()
  const names = ['Priority', 'Team', 'Cost']
  const view = viewStore.update(named('Everything'), {
    filter: 'lamp',
    mode_options: { visible_attributes: ['__ref__', ...names, 'Gone'] },
  })
  choose(row(menuOf(view), 'Export'))
  const columns = exportColumns(project)
  const nameOf = (id: Id) => columns.find((column) => column.id === id)?.name
  // `Gone` matches no field and is left out, `__ref__` becomes the card ref, and the title is
  // exported although the view doesn't list it.
  expect(open.mock.lastCall?.[1]?.attributes?.map(nameOf)).toEqual(['card ref', 'title', ...names])
})

it('saves a draft across workspaces with the organisation in focus, and shows it on the search page', async () => {
  const org = boardContext.getProject().owner
  page.end()
  replaceService('appContext', { focus: 'org', org: org as never })
  submit(menuOf(viewStore.scopedByGlobal().upsertDraftView({ mode: 'list', filter: '@me' })), 'Everywhere')
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('search'))
  // The address carries the id of the saved view as text in `v`, hence the conversion to a number.
  expect(viewStore.get(Number(router.currentRoute.value.query.v))).toMatchObject({
    name: 'Everywhere',
    org_id: org.id,
  })
})

it('groups columns and swimlanes by different things', async () => {
  const items = () => rows(services.groupByMenuFactory.getItems())
  const buttons = (label: string) => items().find(({ buttons }) => buttons?.[0].label === label)!.buttons!
  const grouping = () => boardContext.getGroupBy()!.map((position) => position.getName())
  // What the columns show at first is remembered, to prove that choosing swimlanes leaves them
  // alone.
  const [status] = grouping()

  choose(buttons('Owner')[1])
  // The buttons change the grouping only after a timeout, so the result can't be checked straight
  // away.
  await vi.waitFor(() => expect(grouping()).toEqual([status, 'Owner']))
  // What one position holds is blocked in the other: Owner for the columns, Status for the
  // swimlanes.
  expect([buttons('Owner')[0].disabled!(), buttons('Status')[1].disabled!()]).toEqual([true, true])
  // The same button that set the swimlanes clears them again.
  choose(buttons('Owner')[1])
  await vi.waitFor(() => expect(grouping()).toEqual([status, 'Nothing']))

  submit(items(), 'Season')
  await vi.waitFor(() => expect(grouping()).toEqual(['Season', 'Nothing']))
})

it('adds a log category and picks it at once', async () => {
  const pick = vi.fn()
  const items = () => rows(services.logTypeMenuFactory.getItems(boardContext.getProject(), pick))
  submit(items(), 'Travel')
  await vi.waitFor(() => expect(pick).toHaveBeenCalledWith(expect.objectContaining({ name: 'Travel' })))
  // The menu is built again here, so the new category already has its row, with deleting as the
  // first button.
  expect(row(items(), 'Travel').buttons![0].icon).toBe('trash')
})

it.each([
  [{}, ['Workspace settings', 'Feature on organization page', 'Add to favorites', 'Leave this workspace']],
  [{ is_member: false }, ['Workspace settings', 'Feature on organization page', 'Add to favorites']],
  [{ is_archived: true }, ['Workspace settings']],
  [{ is_template: true }, ['Template settings']],
  [{ owner: { id: 1, type: 'user' as const, name: 'ada' } }, ['Workspace settings', 'Add to favorites']],
])('offers for a workspace with %o: %o', (changes, offered) => {
  // The changes are laid over a copy, so the project that the other tests use keeps its own
  // values.
  const project = { ...boardContext.getProject(), ...changes }
  // The pin sits on the card, which the copy shares. Setting it makes the favorites label
  // independent of earlier state.
  services.cardStore.update(project.top_level_card, { is_pinned: false })
  expect(labels(rows(services.projectActionsMenuFactory.getItems(project, { showLeave: true })))).toEqual(
    offered,
  )
})

it('no longer offers to feature a workspace that is featured', async () => {
  // The rows are built anew on each call, since an earlier list would not reflect the change.
  const items = () => rows(services.projectActionsMenuFactory.getItems(boardContext.getProject()))
  choose(row(items(), 'Feature on organization page'))
  await vi.waitFor(() => expect(labels(items())).not.toContain('Feature on organization page'))
})

it.each([
  ['OPTIONS', true],
  ['EXPORT_DATA', false],
] as const)('with the right to %s, offers the colours of a workspace: %s', (right, isOffered) => {
  // The list holds this single right, so no other permission can bring about the result.
  const user_permissions = [
    { object_type: 'project' as const, actions: [right], project_id: null, object_id: null },
  ]
  const project = { ...boardContext.getProject(), user_permissions }
  const items = rows(services.projectActionsMenuFactory.getItems(project, { isInProject: true }))
  expect(items.some(({ colorpicker }) => colorpicker)).toBe(isOffered)
})

it('names what everybody loses before it takes a view, a log category or a field from them', () => {
  // Earlier tests may have used the same spy, so their calls are cleared. The promise resolves
  // without the callback being called: each question is asked, but nothing is deleted.
  const asked = vi.spyOn(services.swalService, 'confirmDelete').mockClear().mockResolvedValue()
  const project = boardContext.getProject()
  const remove = (category: Item) => choose(category.buttons![0])
  const cost = services.cardModelStore
    .getProjectModel(project)
    .attributes.find(({ name }) => name === 'Cost')!
  const attributeGroup = new ModelAttributeGroup(project, null, [cost])
  const fieldMenu = optionsMenu({ project, attributeGroup, attribute: cost } as never)

  choose(row(menuOf(named('Board')), 'Delete'))
  remove(row(rows(services.logTypeMenuFactory.getItems(project, () => {})), 'Time spent'))
  choose(row(rows(fieldMenu.config), 'Milestone'))
  // The second argument of each call is the sentence that names the loss.
  expect(asked.mock.calls.map(([, loss]) => loss)).toEqual([
    'This view will be deleted for everybody',
    'All that was logged as “Time spent”, such as hours, will be hidden in this workspace for everybody.',
    'All cards that are not of the type “Milestone” will lose “Cost” and its values.',
  ])
  // The view survives because its callback never ran. The text as model id shows that Cost belongs
  // to the whole workspace, which is why binding it to one type takes it from other cards.
  expect([viewStore.exists(named('Board').id), cost.model_id]).toEqual([true, `project${project.id}`])
})
