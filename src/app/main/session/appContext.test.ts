/*
 * Tests how the context loads workspaces, takes up, keeps and drops its focus, and lists recent
 * boards. The stores are real, but start empty and are filled by the mock `loadForUser`, so what a
 * test sees has passed through a refresh. The import of fake-indexeddb comes first, so that its
 * globals exist before the other modules load. `user` is shared by all tests and only its
 * parameters are reset, so a test that changes its organisations must put them back.
 */
import 'fake-indexeddb/auto'
import { beforeEach, expect, it, vi } from 'vitest'
import { appEvents } from '@/app/common/appEvents'
import { OrgStore } from '@/app/org/orgStore'
import { TeamStore } from '@/app/org/teamStore'
import { ProjectStore } from '@/app/project/projectStore'
import { ViewStore } from '@/app/cross-project-views/viewStore'
import { replaceService } from '@/app/registry'
import type { Card, Org, Project, Team } from '@/services/records'
import { outdateRequests, Store } from '@/store'
import { AppContext } from './appContext'
import { CurrentUserAppParams } from './currentUserAppParams'

const user = {
  id: 1,
  orgs: [7, 8],
  app_params: {} as Record<string, unknown>,
  isAuthenticated: () => true,
  // Changes the object in place, so everything that holds `user` sees the new values.
  set: (changes: object) => Object.assign(user, changes),
}
const saveParams = vi.fn()
let context: AppContext
let loadForUser: ReturnType<typeof vi.fn>

const org = (id: number, name: string) =>
  ({ id, name, type: 'org', permission: 2, can_create_projects: true, locked: false }) as Org
/**
 * The context filters by `dashboard_group`: the id of an organisation, or 'user' for a private
 * workspace.
 */
const project = (id: number, dashboard_group: Project['dashboard_group'], more: Partial<Project> = {}) =>
  ({ id, dashboard_group, is_archived: false, owner: { type: 'org', id: 7 }, team: null, ...more }) as Project
const team = (id: number, name: string, is_member = true) =>
  ({ id, name, is_member, owner: { id: 7 } }) as Team

beforeEach(() => {
  replaceService('currentUser', user)
  user.app_params = {}
  saveParams.mockClear()
  const projects = new ProjectStore()
  const orgs = new OrgStore()
  const teams = new TeamStore()
  const cards = new Store<Card>()
  cards.typeName = 'card'
  for (const store of [projects, orgs, teams, cards]) store.enableLocalStorage = false
  loadForUser = vi.fn(() => {
    orgs.upsertMany([org(8, 'Harbour'), org(7, 'Acme')])
    teams.upsertMany([team(3, 'Support'), team(2, 'Design'), team(4, 'Others', false)])
    projects.upsertMany([
      project(1, 'user', { owner: { type: 'user', id: 1, name: 'ada' } }),
      project(2, 7),
      project(3, 7, { team: { id: 2, name: 'Design', slug: 'design' } }),
      project(4, 7, { is_archived: true }),
      project(5, 8),
    ])
    // Board 10 belongs to workspace 1, 20 to 2 and so on; 60 points to a workspace 6 that is not
    // stored.
    cards.upsertMany([1, 2, 3, 4, 5, 6].map((id) => ({ id: id * 10, project_id: id })))
    return Promise.resolve()
  })
  // Counts a save only when `put` is called, not when the request is merely prepared.
  const userService = { update_app_params: (params: object) => ({ put: () => void saveParams(params) }) }
  context = new AppContext({
    cardStore: cards as never,
    connectivity: { offline: false },
    currentUser: user,
    currentUserAppParams: new CurrentUserAppParams({ currentUser: user, userService } as never),
    interfaceTheme: { setPageColor: vi.fn() },
    orgStore: orgs,
    projectStoreLoader: { store: projects, loadForUser } as never,
    teamStore: teams,
    viewStore: new ViewStore(),
    viewStoreLoader: { loadGlobalViews: () => Promise.resolve([]) },
  })
})

const ids = (store: { query(): { pluck(name: string): unknown[] } }) => store.query().pluck('id')

it('shows the focused organisation with the teams of the user', async () => {
  user.app_params = { appContextFocus: ['org', 7] }
  const first = context.refresh()
  // The first call without reload joins the refresh under way, and the later one finds the context
  // loaded, hence a single request.
  expect(context.refresh(false)).toBe(first)
  await first
  await context.refresh(false)
  expect(loadForUser).toHaveBeenCalledExactlyOnceWith(7)
  // 1 is private, 4 is archived and 5 belongs to the other organisation.
  expect(ids(context.projectStore)).toEqual([2, 3])
  // The entry of the organisation itself lists only workspaces without a team, so 3 appears under
  // Design alone. Creating in a team takes an administrator of the organisation or a manager of
  // the team, which is why only the first entry allows it.
  expect(context.teams.map(({ name, store, canCreate }) => [name, ids(store), canCreate])).toEqual([
    ['Acme', [2], true],
    ['Acme / Design', [3], false],
    ['Acme / Support', [], false],
  ])
})

it('asks once more for what has changed since it asked', async () => {
  const first = context.refresh()
  outdateRequests()
  const second = context.refresh()
  // The running request began before the change, so it can't be shared; the third call can share
  // the second.
  expect(second).not.toBe(first)
  expect(context.refresh()).toBe(second)
  await second
  expect(loadForUser).toHaveBeenCalledTimes(2)
  expect(context.refreshing).toBeUndefined()
})

it.each([
  { focused: 99, left: undefined },
  { focused: 7, left: 7 },
])('forgets a focus on an organisation that the user has left: %o', async ({ focused, left }) => {
  user.app_params = { appContextFocus: ['org', focused] }
  await context.refresh()
  if (left) {
    user.orgs = [8]
    await context.refresh()
    // Belonging to the organisation again does not bring the focus back, as it is already saved as
    // empty; for the same reason nothing is saved a second time.
    user.orgs = [7, 8]
    context.refreshFocus()
  }
  expect(context.focus).toBe(null)
  expect(context.organizations.map(([{ name }]) => name)).toEqual(['Acme', 'Harbour'])
  expect(saveParams).toHaveBeenCalledExactlyOnceWith({ appContextFocus: [null, null] })
})

it('remembers the five boards opened last, and shows those of the focus', async () => {
  await context.refresh()
  for (const id of [10, 20, 30, 40, 50, 20, 60]) context.addToRecentlyOpenedBoards({ id } as Card)
  // Opening 20 again moves it to the front instead of listing it twice, and 60 then pushes out 10,
  // the oldest.
  expect(user.app_params.recently_opened).toEqual([60, 20, 50, 40, 30])
  // The workspace of 40 is archived, that of 60 unknown.
  expect(context.recentlyOpenedBoards.map(({ id }) => id)).toEqual([20, 50, 30])
})

it('keeps the focus through a failure, and asks again when the connection is back', async () => {
  replaceService('connectivity', { offline: false })
  user.app_params = { appContextFocus: ['org', 7] }
  loadForUser.mockRejectedValueOnce({ status: 500 })
  await context.refresh()
  // The stores are still empty, so organisation 7 can't be found and everything is shown. The
  // saved focus is left alone, which lets the next refresh take it up.
  expect([context.loading.state, context.focus]).toEqual(['failed', null])
  expect(saveParams).not.toHaveBeenCalled()

  appEvents.emit('connectivityChanged', true)
  await vi.waitFor(() => expect(context.org?.name).toBe('Acme'))
  expect(context.loading.state).toBe('loaded')
})
