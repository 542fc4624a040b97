/*
 * Browser tests of the panel where a workspace's request forms are created and edited. The stores
 * are filled once for all tests, with two forms and three boards. Opening the panel sets the
 * user's rights, keeps the loaders from sending requests and returns a spy on saving, which lets a
 * test compare the user's input with what would be saved.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { makeCard } from '@/app/card/store/fixtures'
import { defineBundle } from '@/app/common/lazy/bundles'
import { openModal, type OpenDialog } from '@/app/common/modal'
import { replaceService, services } from '@/app/registry'
import '@/app/requests'
import '@/app/requests/withCards'
import { project } from '@/gallery/examples/workspaces'
import type { RequestForm } from '@/services/records'
import '@/styles/tokens.css'
import '@/styles/base.css'
import RequestFormsPanel from './RequestFormsPanel.vue'

defineBundle('cards', () => Promise.resolve({ default: [] }))
replaceService('connectivity', { offline: false })
// Each form resolves to the same path, as no test looks at the address.
replaceService('router', { resolve: vi.fn().mockReturnValue({ fullPath: '/f/any' }) })

const { requestFormActions, requestFormStore } = services
/**
 * Orders is there as a form without the edit right: the click on Edit needs a locator that matches
 * a single button.
 */
const [ideas] = ['Ideas', 'Orders'].map((name, index) =>
  requestFormStore.upsert({
    id: index + 1,
    project_id: project.id,
    name,
    slug: name,
    fields: [] as RequestForm['fields'],
  }),
)
// Each of these boards has one reason not to be offered as a parent for a new form: being a link,
// being archived, or lying below an archived card.
services.cardStore.upsert(makeCard(15, { title: 'Boxes', board_created: true, is_link: true }))
services.cardStore.upsert(makeCard(16, { title: 'Old boxes', board_created: true, is_archived: true }))
services.cardStore.upsert(makeCard(17, { title: 'Lids', board_created: true, is_parent_archived: true }))
const button = (name: string) => page.getByRole('button', { name, exact: true })

let dialog: OpenDialog<unknown>
function open() {
  const allowed = { object_type: 'request_form' as const, project_id: null }
  // A null object_id lets the user create forms in general, while EDIT is granted for the form
  // Ideas alone.
  services.projectStore.update(project, {
    user_permissions: [
      { ...allowed, object_id: null, actions: ['CREATE'] },
      { ...allowed, object_id: ideas.id, actions: ['EDIT'] },
    ],
  })
  // The loaders answer without a request, so the stores keep the records put in above.
  vi.spyOn(requestFormStore.loader(), 'loadAllForProject').mockResolvedValue([])
  vi.spyOn(requestFormStore.loader().get, 'load').mockResolvedValue(ideas)
  vi.spyOn(services.cardGroupStore.loader(), 'loadAllAvailableForCard').mockResolvedValue([])
  dialog = openModal(RequestFormsPanel, { project, close: vi.fn(), dismiss: vi.fn(), resetPanelArg: vi.fn() })
  dialog.catch(() => {})
  return vi.spyOn(requestFormActions, 'save').mockResolvedValue(ideas)
}
afterEach(async () => {
  dialog.dismiss()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  vi.restoreAllMocks()
})

test('a new form needs a name, is for members only, and offers each live board once', async () => {
  const save = open()
  await button('Create').click()
  await expect.element(button('Save')).toBeDisabled()
  await page.getByLabelText('Form title').fill('Wishes')
  await button('Add new field').click()
  await button('Title').click()
  await button('Advanced options once the form is submitted').click()
  // The pattern covers the whole text, so a repeated Packaging or one of the boards 15 to 17 would
  // fail it.
  await expect
    .element(page.getByLabelText('Create the card under the following parent:'))
    .toHaveTextContent(/^Top level of workspace\s*Packaging$/)
  await button('Save').click()
  await expect.element(page.getByText('Forms:')).toBeVisible()
  // The test does not touch the permission, so 0 is what the form starts with.
  expect(save.mock.calls).toMatchObject([
    [{ project_id: project.id, name: 'Wishes', public_permission: 0, fields: [{ type: 'title' }] }],
  ])
})

test('the form that may be edited is edited as a copy, which outlasts a refusal', async () => {
  // Just the first save fails, and the form has to stay open with the typed text and an enabled
  // button.
  const save = open().mockRejectedValueOnce(new Error('Refused'))
  await button('Edit').click()
  await page.getByLabelText('Form title').fill('Better ideas')
  await button('Save').click()
  await expect.element(button('Save')).toBeEnabled()
  await expect.element(page.getByLabelText('Form title')).toHaveValue('Better ideas')
  // Cancelling brings back the old title, which shows that typing changed a copy and not the
  // stored form.
  await button('Cancel').click()
  await expect.element(page.getByText('Ideas', { exact: true })).toBeVisible()
  expect(save.mock.calls).toMatchObject([[{ id: ideas.id, name: 'Better ideas' }]])
})

// A link is not offered to a new form, yet it remains the parent of a form that already has it.
// Archived boards give way to the top level.
test.each([
  ['a link', 15, 'Boxes'],
  ['archived', 16, 'Top level of workspace'],
  ['below an archived one', 17, 'Top level of workspace'],
])('a form whose board is %s now says where its cards go', async (_what, add_to_parent_id, place) => {
  // Has to happen before Edit is clicked, because the form then works on a copy.
  Object.assign(ideas, { add_to_parent_id })
  open()
  await button('Edit').click()
  await button('Advanced options once the form is submitted').click()
  const select = page.getByLabelText('Create the card under the following parent:')
  await expect.element(select).toHaveDisplayValue(place)
})
