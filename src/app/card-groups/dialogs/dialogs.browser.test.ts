/*
 * Drives two dialogs in a real browser, the one that manages the groups of a type and the one that
 * moves a group. The actions on the server are replaced by spies, while stores and dialogs are the
 * real ones, filled with the gallery's example workspaces. Both tests share these stores, and each
 * puts its dialog into `dialog` for `afterEach` to close.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { reactive } from 'vue'
import type { OpenDialog } from '@/app/common/modal'
import { replaceService, services } from '@/app/registry'
import { project } from '@/gallery/examples/workspaces'
import { ApiFailure } from '@/services/apiTypes'
import '@/styles/tokens.css'
import '@/styles/base.css'

const { cardGroupActions, cardGroupStore, cardGroupTypeStore } = services
/**
 * Reactive, so that an open dialog notices when the connection goes.
 */
const connectivity = reactive({ offline: false })
replaceService('connectivity', connectivity)
Object.assign(services.currentUser, { is_morvane_admin: true, isAuthenticated: () => true })
const button = (name: string) => page.getByRole('button', { name, exact: true })

let dialog: OpenDialog<void>
beforeEach(() => {
  connectivity.offline = false
  // No request goes out for archived groups, and the button reads "0 Archived".
  vi.spyOn(cardGroupStore.loader(), 'loadAllArchivedOfType').mockResolvedValue([])
})
afterEach(async () => {
  vi.restoreAllMocks()
  dialog.close()
  // Waits for the dialog to leave the page, or the next test could find it by its role.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

test('a refused title stays in its field, nothing is offered without a connection, and the dialog goes with its context', async () => {
  const refusal = new ApiFailure(400)
  // Refuses only the first try; the spy gets its lasting answer further down.
  const create = vi.spyOn(cardGroupActions, 'create').mockRejectedValueOnce(refusal)
  const type = cardGroupTypeStore.upsert({ id: 1, singular_name: 'Stage' })
  // Counted before the dialog opens, as the suggested title is the next number: with 3 groups,
  // "Stage 4".
  const count = cardGroupStore.scopedByType(type, project.top_level_card, false).count()
  dialog = services.cardGroupTypeGroupsModal.open(type, project.top_level_card)
  await button('0 Archived').click()
  await button('Add new Stage').click()
  const title = page.getByLabelText('Title')
  await expect.element(title).toHaveValue(`Stage ${count + 1}`)
  // Typing replaces the suggestion, so the field holds just "Later".
  await userEvent.keyboard('Later{Enter}')
  await vi.waitFor(() => expect(create).toHaveBeenCalledOnce())
  // The refused title must still be there, and the second Enter sends it without typing it again.
  await expect.element(title).toHaveValue('Later')
  create.mockResolvedValue(cardGroupStore.get(20))
  await userEvent.keyboard('{Enter}')
  await expect.element(title).not.toBeInTheDocument()
  await expect.element(button('Add new Stage')).toHaveFocus()

  // Reports the refusal through `alert` and never settles, so the outcome can reach the dialog
  // only by that callback.
  vi.spyOn(cardGroupActions, 'update').mockImplementation((_group, _changes, alert) => {
    alert!(refusal)
    return new Promise(() => {})
  })
  // The first round starts from the stored title, the second from the one that was refused. The
  // button is still called "Options: Doing", since the group itself was not renamed.
  for (const expected of ['Doing', 'Under way']) {
    await button('Options: Doing').click()
    await button('Rename').click()
    await expect.element(title).toHaveValue(expected)
    await title.fill('Under way')
    await userEvent.keyboard('{Enter}')
    await expect.element(title).not.toBeInTheDocument()
  }

  await expect.element(button('Options: Doing')).toBeVisible()
  connectivity.offline = true
  await expect.element(page.getByRole('button', { name: /Options|Add new|Settings/ })).not.toBeInTheDocument()

  cardGroupTypeStore.update(type, { name: 'Phases' })
  await expect.element(page.getByRole('dialog', { name: /^Phases/ })).toBeVisible()
  // The type no longer belongs to the workspace, so the dialog must close by itself.
  cardGroupTypeStore.update(type, { used_by: [] })
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  // Gives the type back to the workspace for whatever runs after this in the same stores.
  cardGroupTypeStore.update(type, { used_by: [project.id] })
})

test('a group moves to another workspace only after a warning', async () => {
  const relocate = vi.spyOn(cardGroupActions, 'relocate').mockResolvedValue()
  const group = cardGroupStore.get(20)
  dialog = services.cardGroupMoveModal.open(group)
  await page.getByRole('treeitem', { name: project.title }).click()
  // The group's own workspace is no target.
  await expect.element(button('Move')).toBeDisabled()
  await page.getByRole('treeitem', { name: 'Parts catalogue' }).click()
  await page.getByLabelText('Relocate cards').click()
  await button('Move').click()
  await expect.element(page.getByText('Move information')).toBeVisible()
  expect(relocate).not.toHaveBeenCalled()
  // Looked up inside the warning, as the dialog behind it has a "Move" button too.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Move' }).click()
  // Resolves once the dialog is done, so the call can be examined after that.
  await dialog
  // The false comes from the click on "Relocate cards"; further arguments are left out of the
  // comparison.
  expect(relocate.mock.calls[0].slice(0, 3)).toMatchObject([group, { project_id: 2 }, false])
})
