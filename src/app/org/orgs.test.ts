/*
 * Tests the stores and actions for organisations, teams, featured items and integrations together,
 * against the test server. Before each test Ada signs in and the mocks and the shared user are
 * reset. Most tests then call `loadAcme`, which fills the stores and puts Acme in focus, and look
 * at the stored records after an action. Many of them keep a record from before the action,
 * relying on the store to change it in place.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { signIn } from '@/app/project/fixtures'
import { replaceService, services } from '@/app/registry'
import type { Org } from '@/services/records'
import { as, post } from '../../../server/testServer'

const {
  cardStore,
  integrationActions,
  integrationStore,
  orgActions,
  orgFeaturedItemStore,
  orgMemberStore,
  orgStore,
  projectStore,
  projectStoreLoader,
  tarselServiceFactory,
  teamActions,
  teamStore,
} = services

const refresh = vi.fn(() => Promise.resolve())
const unfocus = vi.fn()
const report = vi.fn()
/**
 * The service holds this very object, so a test changes who the current user is by writing to it,
 * and the reset assigns to it instead of making a new one.
 */
const user = { id: 1, is_morvane_admin: false }

/** Ada owns Acme and is in its team Design. */
beforeEach(async () => {
  vi.clearAllMocks()
  Object.assign(user, { id: 1, is_morvane_admin: false })
  tarselServiceFactory.registerGlobalErrorHandler(report)
  replaceService('currentUser', user)
  await signIn('ada')
})

/**
 * Puts Acme in focus, which leaving it depends on, and loads its teams, which `team` looks up by
 * name.
 */
const loadAcme = async () => {
  const org = await orgStore.loader().loadBySlug('acme')
  replaceService('appContext', { refresh, unfocus, focus: 'org', org })
  await teamStore.loader().loadAll(org)
  return org
}
const team = (name: string) => teamStore.query({ name }).first()!

it.each([
  { permission: null, admin: false, flags: [] },
  { permission: 0, admin: false, flags: ['isMember'] },
  { permission: 2, admin: false, flags: ['isMember', 'isManager'] },
  { permission: 2, admin: true, flags: ['isMember', 'isManager', 'isAdmin', 'isOwner'] },
  { permission: null, admin: true, flags: [] },
])('reads level $permission as $flags, for an administrator: $admin', ({ permission, admin, flags }) => {
  // Has to come before the upsert, as the store reads it while formatting the record.
  user.is_morvane_admin = admin
  const org = orgStore.upsert({ id: 1, permission, locked: true })
  // Parts of a record leave the rest as it was.
  orgStore.upsert({ id: 1, attributes: [] })
  // The second upsert formats the record again. The lock still comes out right because the
  // server's value is kept apart in `_locked`: for an administrator that stays true while `locked`
  // is false.
  expect(org.locked).toBe(!admin)
  const names = ['isMember', 'isManager', 'isAdmin', 'isOwner'] as const
  expect(names.filter((name) => org[name])).toEqual(flags)
  // A newly given lock has to replace the kept one. Formatting fills `_locked` only where it is
  // missing, so an old true would otherwise come back.
  orgStore.upsert({ id: 1, locked: false })
  expect(org.locked).toBe(false)
})

it('puts the members of an organisation in the place of those that it held', async () => {
  const held = [
    { id: 991, org_id: 1 },
    { id: 992, org_id: 2 },
  ]
  // Neither record comes from the server. Loading Acme, which is organisation 1, drops 991 because
  // the answer does not list it, and leaves 992 alone as it belongs to organisation 2.
  orgMemberStore.upsertMany(held)
  const org = await loadAcme()
  expect(org).not.toHaveProperty('members')
  expect([991, 992].map((id) => orgMemberStore.exists(id))).toEqual([false, true])
  const members = orgMemberStore.scopedByOrg(org)
  // The difference is the records without a user: one pending invitation.
  expect(members.count() - members.scopedByUsers().count()).toBe(1)
})

it('joins and leaves teams, and knows at once what the user may do there', async () => {
  await signIn('dieter')
  await loadAcme()
  // The shared user still has Ada's id 1. Dieter's is read from the loaded members, so that
  // look-ups by user id find him.
  user.id = orgMemberStore
    .query()
    .filter((member) => member.user?.username === 'dieter')
    .first()!.user!.id
  const design = team('Design')
  expect(design.isMember).toBe(false)
  const { teams } = await teamActions.join(design)
  expect(teams.map(({ name }) => name)).toContain('Design')
  // `design` is the record from before joining, changed in place. Level 1 makes a member but not
  // yet a manager.
  expect(design).toMatchObject({ isMember: true, isManager: false, permission: 1 })
  const members = orgMemberStore.scopedByTeam(design)
  expect(members.getByUserId(user.id)).toBeDefined()
  await teamActions.leave(design)
  expect(members.getByUserId(user.id)).toBeUndefined()
  // There is no membership left to end, so leaving a second time rejects.
  await expect(teamActions.leave(design)).rejects.toThrow()
})

it('takes their rights from a team administrator who steps down', async () => {
  await loadAcme()
  const design = team('Design')
  // Level 2 is enough for a manager and too low for an administrator, and the flags follow without
  // loading the team again.
  await teamActions.updateMemberPerm(design, orgMemberStore.getByUserId(user.id)!, 2)
  expect(design).toMatchObject({ isManager: true, isAdmin: false })
})

it('drops the focus on an organisation that the user leaves, and stays when the server refuses', async () => {
  const org = await loadAcme()
  // Acme's owner is refused. The error is reported once, and the focus is untouched because it is
  // dropped only after the removal has succeeded.
  await expect(orgActions.leave(org)).rejects.toMatchObject({ status: expect.any(Number) as number })
  expect(report).toHaveBeenCalledOnce()
  expect(unfocus).not.toHaveBeenCalled()

  const harbour = await orgStore.loader().loadBySlug('harbour-press')
  // The focus moves along, since leaving drops it only when the focused organisation is the one
  // being left.
  replaceService('appContext', { refresh, unfocus, focus: 'org', org: harbour })
  await orgActions.leave(harbour)
  expect(unfocus).toHaveBeenCalledOnce()
})

it('deletes an organisation with its workspaces, and nothing else', async () => {
  const org = await loadAcme()
  // Loads one board of Acme and one from elsewhere, so the test sees both what goes and what
  // stays.
  const { project } = await projectStoreLoader.loadBoard('spring-launch')
  const { project: notebook } = await projectStoreLoader.loadBoard('notebook')
  await orgActions.delete(org)
  expect(projectStore.query().toArray()).toEqual([notebook])
  expect(cardStore.query().pluck('project_id')).toEqual([notebook.id])
  expect([orgStore.exists(org.id), projectStore.exists(project.id)]).toEqual([false, false])
})

it('takes new names whose answers got lost for saved', async () => {
  const org = await loadAcme()
  // Two answers get lost, one for the organisation and one for the team. Both changes still have
  // to end up in the records, with nothing reported as an error.
  await post('/test/rules', { path: '/organizations/', method: 'PUT', times: 2, loseAnswer: 502 })
  await orgActions.update(org, { name: 'Lamps' })
  const design = await teamActions.update(team('Design'), { name: 'Drawing' })
  expect([org.name, design.name, report.mock.calls]).toEqual(['Lamps', 'Drawing', []])
})

it('features a workspace', async () => {
  const org = await loadAcme()
  const { project } = await projectStoreLoader.loadBoard('spring-launch')
  const item = await orgActions.addFeaturedItem(org, 'project', project.id)
  // `org_id` is added by the action when it saves, and the icon by the store when it formats the
  // item.
  expect(item).toMatchObject({ org_id: org.id, icon: 'bi-columns-gap' })
  await orgActions.deleteFeaturedItem(org, item)
  expect(orgFeaturedItemStore.exists(item.id)).toBe(false)
})

it('features a workspace under its present name, and for as long as it exists', async () => {
  const ada = await as('ada')
  // Both changes are made on the server before Acme is loaded. The renamed workspace shows its new
  // title, and the deleted one no longer appears among the featured items.
  await ada('/projects/spring-launch', { method: 'PUT', body: { title: 'Autumn launch' } })
  await ada('/projects/support-desk', { method: 'DELETE' })
  await loadAcme()
  expect(orgFeaturedItemStore.query({ type: 'project' }).pluck('name')).toEqual(['Autumn launch'])
})

it('activates an integration once when it is asked to twice', async () => {
  const org = await loadAcme()
  const relay = { name: 'relay', needs_authorization: false }
  // Both calls start before either has an answer, as after a double click.
  await Promise.all([1, 2].map(() => integrationActions.activate(org, relay)))
  const all = await integrationStore.loader().loadAll(org)
  expect(all.filter(({ name }) => name === 'relay')).toHaveLength(1)
})

it('hands over the newest integration once the other side has agreed', async () => {
  const org = (await loadAcme()) as Org
  // Stands in for the popup and resolves at once, as if the other side had agreed.
  const open = vi.fn(() => Promise.resolve())
  replaceService('browserPopup', { open, getCallbackUrl: () => 'https://app.test/done' })
  // An integration of this name exists already, so the activation has to return the new one and
  // not the one held.
  const [held] = await integrationStore.loader().loadAll(org)
  const type = { name: held.name, needs_authorization: true }
  const integration = await integrationActions.activate(org, type)
  // The highest id is the newest. The result has to be the stored record itself, not an equal
  // copy.
  expect(integration).toBe(integrationStore.query({ name: held.name }).sortBy('-id').first())
  // The address names organisation 1 and carries the callback address as `next`.
  expect(open.mock.lastCall).toEqual([
    expect.stringMatching(
      /^http.*\/organizations\/1\/integrations\/authorize\/.*\?next=https:\/\/app\.test\/done$/,
    ),
  ])
})
