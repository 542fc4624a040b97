/*
 * Browser tests of the dialogs that create, copy, share, export and move a workspace. They use the
 * application's own service registry with the router, connectivity and a few service methods
 * replaced, and check what the page shows or what would be sent. Every test puts its dialog in one
 * shared variable, and the cleanup closes it before the next test starts, because page and
 * registry are common to them all.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { defineBundle } from '@/app/common/lazy/bundles'
import { openModal, type OpenDialog } from '@/app/common/modal'
import { replaceService, services } from '@/app/registry'
import { project } from '@/gallery/examples/workspaces'
import { ApiFailure, type OnFailure, type OnSuccess } from '@/services/apiTypes'
import type { Role } from '@/services/records'
import '@/styles/tokens.css'
import '@/styles/base.css'
import './create'
import ProjectSharingSettings from './sharing/ProjectSharingSettings.vue'

// Resolves at once with an empty list, so a dialog that asks for this bundle need not load the
// real one.
defineBundle('cards', () => Promise.resolve({ default: [] }))
const push = vi.fn()
replaceService('router', { push })
replaceService('connectivity', { offline: false })

/**
 * Both roles are open to guests, so they differ in their actions alone: Writer has two and Reader
 * none.
 */
const role = (id: number, name: string, actions: string[]) =>
  ({ id, name, is_authorized_as_guest: true, permissions: [{ project_id: null, actions }] }) as Role
const roles = [role(1, 'Writer', ['EDIT', 'DELETE']), role(2, 'Reader', [])]
/**
 * The default here is role 1, Writer, so the role 2 that the first test expects cannot come from
 * this setting.
 */
const org = services.orgStore.upsert({ ...project.owner, permission: 2, default_public_role_id: 1 })

let dialog: OpenDialog<unknown>
beforeEach(() => {
  // Being refused private projects is what leaves the user with public workspaces in the first
  // test.
  Object.assign(services.currentUser, { can_create_private_projects: false, isMemberOf: () => true })
  // Refreshing does nothing, so it cannot replace the team given here.
  Object.assign(services.appContext, {
    refresh: () => Promise.resolve(),
    teams: [{ uuid: 'org', name: 'The team', org, canCreate: true }],
  })
  vi.spyOn(services.roleStoreLoader, 'loadAllForOrgOrUser').mockResolvedValue(roles)
})
afterEach(async () => {
  // Dismissing can reject the dialog's promise, and Vitest fails a run that has an unhandled
  // rejection.
  dialog.catch(() => {})
  dialog.dismiss()
  // The dialog must be gone from the page, or the queries of the next test could find its
  // elements.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  // Undoes the spies, which are set anew for the next test. Services put in place with
  // Object.assign stay replaced.
  vi.restoreAllMocks()
})

const button = (name: string) => page.getByRole('button', { name, exact: true })
const checkbox = (name: string | RegExp) => page.getByRole('checkbox', { name })

/**
 * Builds a service method whose request succeeds within the same call, with the given answer for
 * both get and post. Its prepare is a mock, so a test can read the values it received.
 */
function answering(answer: unknown) {
  const send = (done: OnSuccess<unknown>) => done(answer, undefined as never)
  return { prepare: vi.fn((_values: object) => ({ get: send, post: send })) }
}

test('who may have no private workspace gets a public one, with the least role for guests', async () => {
  const create_project = answering({ ...project, id: 99, slug: 'mine' })
  Object.assign(services.userService, { create_project })
  dialog = services.projectCreatorModal.open({ org })
  dialog.catch(() => {})
  await expect.element(page.getByRole('button', { name: /Team visible/ })).toBeVisible()
  const place = page.getByLabelText('Team:')
  // Going there, back to the team and there again shows that the visibility follows the place each
  // time, not just at the first change.
  await place.selectOptions('Your public workspaces')
  await expect.element(page.getByRole('button', { name: /Shareable/ })).toBeVisible()
  await place.selectOptions('The team')
  await expect.element(page.getByRole('button', { name: /Team visible/ })).toBeVisible()
  await place.selectOptions('Your public workspaces')
  await button('Create').click()
  // The route takes the slug from the server's answer, not the id 99.
  await expect.poll(() => push).toHaveBeenCalledWith({ name: 'project', params: { projectId: 'mine' } })
  // Exactly one request is expected. It carries role 2, as Reader has no actions while Writer may
  // edit and delete.
  expect(create_project.prepare.mock.calls).toMatchObject([[{ is_public: true, public_role_id: 2 }]])
})

// The first and last rows both leave team_members_can_observe false; being a template is what
// makes the last copy visible to the team.
test.each([
  { level: 'Private', template: { is_template: false } },
  { level: 'Team visible', template: { is_template: false, team_members_can_observe: true } },
  { level: 'Team visible', template: { is_template: true } },
])('the copy of $template starts as $level', async ({ level, template }) => {
  // Both flags start as false, so a row states just what it changes.
  const source = { ...project, is_public: false, team_members_can_observe: false, ...template }
  dialog = services.projectCreatorModal.open({ org, template: source })
  await expect.element(page.getByRole('button', { name: new RegExp(`^${level}`) })).toBeVisible()
})

test('a workspace keeps its own roles when another of its settings changes', async () => {
  const onSettingsChanged = vi.fn()
  // Role 2 differs from the organisation's default, 1, so falling back to the default would fail
  // this test.
  dialog = openModal(ProjectSharingSettings, {
    org,
    project: {
      ...project,
      team_members_can_observe: true,
      team_members_can_autojoin: true,
      public_role_id: 2,
    },
    sharingSettingsExpanded: true,
    onSettingsChanged,
  })
  await checkbox(/by themselves/).click()
  expect(onSettingsChanged.mock.lastCall).toMatchObject([
    { team_members_can_autojoin: false, public_role_id: 2 },
    true,
  ])
})

test('a personal workspace is not visible to a team, and stays so when it moves to one', async () => {
  const onSettingsChanged = vi.fn()
  dialog = openModal(ProjectSharingSettings, { org: { id: 1, type: 'user' }, onSettingsChanged })
  // This report comes before any click and has false as its second value; the one in the test
  // above follows a click and has true.
  await expect
    .poll(() => onSettingsChanged.mock.lastCall)
    .toMatchObject([{ team_members_can_observe: false }, false])
  await page.getByRole('button', { name: /^Private/ }).click()
  await expect.element(page.getByText('Shareable')).toBeVisible()
  await expect.element(page.getByText('Team visible')).not.toBeInTheDocument()
})

test('an export follows its template, and returns to its choices when it is refused', async () => {
  // The template lists title, gone and id, but the request below is expected to have just title
  // and id.
  const template = { id: 1, name: 'Short', format: 'csv', attributes: ['title', 'gone', 'id'] }
  Object.assign(services.project_export_templatesService, { list_templates: answering([template]) })
  const send = vi.spyOn(services.projectActions, 'export').mockRejectedValue(new ApiFailure(400))
  dialog = services.projectExportModal.open(project, { filter: 'a or b', parent: 12 })
  await page.getByLabelText('Template:').selectOptions('Short')
  await button('Export').click()
  // The brackets matter because AND binds tighter than OR: without them the parent would restrict
  // a but not b.
  expect(send.mock.calls[0][1]).toMatchObject({
    format: 'csv',
    attributes: ['title', 'id'],
    filter: 'parent=12 AND (a or b)',
  })
  // The button is there while the choices match the template, and ticking one more attribute
  // departs from it.
  await expect.element(button('Delete this template')).toBeVisible()
  await checkbox('Card ref').click()
  await expect.element(button('Delete this template')).not.toBeInTheDocument()
})

test('a workspace is not moved to where it is, and a refused copy can be tried again', async () => {
  let refuse!: OnFailure
  // Stores the failure callback instead of calling it, so the request stays pending until the test
  // refuses it.
  const post = (_done: unknown, failed: OnFailure) => (refuse = failed)
  Object.assign(services.projectsService, { copy_project: { prepare: () => ({ post }) } })
  dialog = services.projectMoveModal.open(project)
  await expect.element(button('Move here')).toBeDisabled()
  await checkbox(/Keep a copy/).click()
  await button('Copy here').click()
  await expect.element(button('Copy here')).toBeDisabled()
  refuse(new ApiFailure(412, { error: 'No more workspaces' }))
  await expect.element(page.getByRole('alertdialog')).toHaveTextContent('No more workspaces')
  await button('OK').click()
  await expect.element(button('Copy here')).toBeEnabled()
})
