/*
 * Tests the settings dialog of a workspace where it meets trouble: refused requests, closing with
 * unsaved input, changes by colleagues, and an older workspace to convert. The helpers at the top
 * find things in the dialog and walk through it. `/test/rules` makes the server refuse a request
 * and `/test/sockets` keeps its news from the pages, while `askAs` plays the colleague or reads
 * what was really stored. Within a test the order counts, as later steps build on drafts and
 * records left by earlier ones.
 */
import type { Page } from '@playwright/test'
import type { ProjectWebhook, Role } from '../../src/services/records'
import { expect, test } from '../fixture'

const settings = (page: Page) => page.getByRole('dialog', { name: 'Workspace settings' })
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const show = (page: Page, panel: string) =>
  settings(page).getByRole('navigation').getByRole('button', { name: panel }).click()
const row = (page: Page, name: string) => settings(page).getByRole('group', { name, exact: true })
/**
 * Takes the first match, so a name that is part of another one gets the upper entry.
 */
const choose = (page: Page, name: string) =>
  page.locator('.drop').getByRole('button', { name }).first().click()

async function reopen(page: Page): Promise<void> {
  await button(page, 'Close').first().click()
  // The address must have lost its hash first, or the dialog might be opened again while the old
  // one is still closing.
  await expect(page).not.toHaveURL(/#settings$/)
  await button(page, 'Workspace settings').click()
  await choose(page, 'Workspace settings')
}

/**
 * Presses the last button, which closes a plain message and confirms a question, as with "Are you
 * sure?" below.
 */
async function readAlert(page: Page, text: string): Promise<void> {
  const alert = page.getByRole('alertdialog')
  await expect(alert).toContainText(text)
  await alert.getByRole('button').last().click()
}

test('what was typed outlasts a refusal and the closing of the dialog', async ({
  page,
  signInAs,
  request,
}) => {
  // Refuses a single request: the next one to the same path gets through. The error text is what
  // the alert has to show.
  const refuse = (path: string, method: string) =>
    request.post('/test/rules', { data: { path, method, times: 1, status: 403, error: 'Not today' } })
  const url = 'https://example.com/hook'
  await signInAs('ada', '/p/support-desk#settings')

  const emails = page.getByRole('checkbox', { name: 'Email notifications enabled' })
  await refuse('/projects', 'PUT')
  await emails.click()
  await readAlert(page, 'Not today')
  // The refused change is taken back on the page, so the box shows what the server still holds.
  await expect(emails).toBeChecked()
  // Typed but not saved: this name has to wait as a draft until Rename is pressed in the reopened
  // dialog.
  await page.getByLabel('Workspace name').fill('Help desk')

  await show(page, 'Webhooks')
  await settings(page).getByRole('button', { name: 'Add' }).click()
  await expect(button(page, 'Save')).toBeDisabled()
  await page.getByLabel('URL:').fill(url)
  // One box differs from the rest, which later tells the kept draft from a fresh form.
  await page.getByRole('checkbox', { name: 'Logs' }).uncheck()
  await refuse('/webhooks', 'POST')
  await button(page, 'Save').click()
  await readAlert(page, 'Not today')

  await reopen(page)
  // Nothing is typed again from here on. The name and the webhook can only come from what
  // outlasted the closing.
  await button(page, 'Rename').click()
  await expect(page).toHaveTitle(/Help desk/)
  await show(page, 'Webhooks')
  await button(page, 'Save').click()
  await row(page, url).getByLabel('Edit').click()
  await expect(page.getByRole('checkbox', { name: 'Logs' })).not.toBeChecked()
  await expect(page.getByRole('checkbox', { name: 'Views' })).toBeChecked()

  await page.keyboard.press('Escape')
  // This adds an entry to the history, so going back takes away only `#settings`, and the dialog
  // has to follow the address.
  await page.goto(`${page.url()}#settings`)
  await expect(settings(page).getByLabel('Workspace name')).toHaveValue('Help desk')
  await page.goBack()
  // The one that was closed before may still be fading, too.
  await expect(settings(page)).toHaveCount(0)
})

test('a changed role changes at once what its member is offered and may do', async ({
  page,
  signInAs,
  openAs,
  askAs,
}) => {
  const { top_level_card_id } = await askAs<{ top_level_card_id: number }>(
    'ada',
    'GET /projects/spring-launch',
  )
  // Goes to the server directly, to show that a right is really given or refused there and not
  // only by a hidden button.
  const addCard = () => askAs('farid', `POST /cards/${top_level_card_id}/children`, { title: 'Mine' })
  await signInAs('ada', '/p/spring-launch#settings')
  const farid = await openAs('farid', '/p/spring-launch')
  const creator = farid.getByRole('button', { name: /^Add (a )?card/ }).first()
  // It has to be seen once, or its absence later would prove nothing.
  await expect(creator).toBeVisible()

  async function give(role: string): Promise<void> {
    const member = settings(page).getByRole('row', { name: 'Farid Haddad' })
    await member.locator('.member-role').click()
    await choose(page, role)
    // Waits until the row shows the new role, so the next step doesn't run ahead of the change.
    await expect(member).toContainText(role)
  }
  await show(page, 'Members & access')
  await give('No permissions')
  // Farid's page is never loaded anew in this test: it has to hear of each change by itself.
  await expect(creator).toBeHidden()
  await expect(addCard()).rejects.toThrow()

  await give('Careful')
  await show(page, 'Roles')
  await page.getByRole('button', { name: 'Careful' }).click()
  await page.getByRole('checkbox', { name: 'Create', exact: true }).first().click()
  await page.getByRole('checkbox', { name: 'Move cards in groups' }).click()
  await button(page, 'Save').click()
  await expect(creator).toBeVisible()
  await addCard()

  await page.getByRole('button', { name: 'modified for this workspace' }).click()
  await settings(page).locator('footer').getByRole('button', { name: 'Reset' }).click()
  // Without the changes made for this workspace, the role doesn't let him add cards, so the button
  // goes again.
  await expect(creator).toBeHidden()
  await button(farid, 'Add view').click()
  // The menu must be open before the missing entry is counted, since a menu not yet drawn has no
  // Form either.
  await expect(button(farid, 'Dashboard')).toBeVisible()
  await expect(button(farid, 'Form')).toHaveCount(0)
})

test('people are invited and removed; card types, contexts and integrations are set up', async ({
  page,
  signInAs,
}) => {
  await signInAs('ada', '/p/support-desk#settings')
  await show(page, 'Members & access')
  await page.getByLabel('Invite people:').fill('new@example.com')
  await button(page, 'Send invite').click()
  await page.getByRole('row', { name: 'new@example.com' }).getByLabel('Remove this invite').click()
  await readAlert(page, 'Are you sure?')
  await expect(page.getByRole('row', { name: 'new@example.com' })).toBeHidden()

  for (const [panel, name] of [
    ['Contexts', 'Shift'],
    ['Card types', 'Complaint'],
  ]) {
    await show(page, panel)
    await button(page, 'Create').click()
    await settings(page).getByRole('textbox').first().fill(name)
    await button(page, 'Save').click()
    await expect(row(page, name)).toBeVisible()
  }
  await page.getByLabel('Default type for new cards:').selectOption('Complaint')
  // There is no Save button to press here: the choice is stored at once, and this text tells that
  // it was.
  await expect(settings(page).getByText('Saved')).toBeVisible()
  await expect(page.getByLabel('Default type for new cards:').locator(':checked')).toHaveText('Complaint')

  await show(page, 'Integrations')
  await row(page, 'Chat').getByRole('button', { name: 'Use on this workspace' }).click()
  await page.getByRole('textbox', { name: 'Room' }).fill('support')
  await button(page, 'Activate').click()
  await row(page, 'Helpdesk').getByLabel('Options').click()
  await button(page, 'Dismiss').click()
  await expect(page.getByText('no longer accepts')).toBeHidden()
  // Leaves the other integration unchanged, so the room read next is the one stored for Chat.
  await button(page, 'Cancel').click()
  await row(page, 'Chat').getByLabel('Options').click()
  await expect(page.getByRole('textbox', { name: 'Room' })).toHaveValue('support')
})

test("saving doesn't undo what a colleague did meanwhile, unheard", async ({
  page,
  signInAs,
  request,
  askAs,
}) => {
  // Read from the server on each call, as Ben, so it never shows what Ada's page merely believes.
  const fields = async () =>
    (await askAs<{ attributes: { name: string }[] }>('ben', 'GET /projects/support-desk')).attributes
  await signInAs('ada', '/p/support-desk#settings')
  // From here on Ada's page hears nothing of what Ben does and works with old records, which is
  // what each save below has to cope with.
  await request.post('/test/sockets', { data: { silence: true } })
  await show(page, 'Card types')
  await button(page, "Edit the workspace's fields").click()
  // Left unsaved while Ben adds a field, and saved only after the visit to another panel.
  await settings(page).getByLabel('Name:').first().fill('Agent')

  await show(page, 'Members & access')
  const sharing = settings(page).locator('.sharing-level')
  await expect(sharing).toContainText('Team visible')
  // The request carries the whole list, so Ben sends the present fields with his own at the end.
  await askAs('ben', 'PUT /projects/support-desk/attributes', {
    attributes: [...(await fields()), { name: 'Serial number', type: 'text' }],
  })
  await askAs('ben', 'PUT /projects/support-desk/access', { team_members_can_observe: false })
  await page.getByRole('checkbox', { name: /by themselves/ }).click()
  // Ada's click concerns another setting. That the level turns from "Team visible" to "Private" is
  // Ben's change, which reaches her page although the sockets are silent.
  await expect(sharing).toContainText('Private')

  await show(page, 'Card types')
  await button(page, 'Save').click()
  // The button goes when the save is done. Asking the server earlier could still find the old
  // fields.
  await expect(button(page, 'Save')).toBeHidden()
  // Ada's new name and Ben's new field must both be there; other fields may stand beside them.
  expect((await fields()).map(({ name }) => name)).toEqual(expect.arrayContaining(['Agent', 'Serial number']))

  await show(page, 'Roles')
  await page.getByRole('button', { name: 'Careful' }).click()
  await page.getByRole('checkbox', { name: 'Move cards in groups' }).click()
  const careful = async () =>
    (await askAs<Role[]>('ben', 'GET /projects/support-desk/roles')).find(({ name }) =>
      name.startsWith('Careful'),
    )!
  const { id: project_id } = await askAs<{ id: number }>('ben', 'GET /projects/support-desk')
  const theirs = { object_type: 'request_form', project_id, actions: ['EDIT'] }
  // Added past the page, while the box ticked above is still unsaved there.
  await askAs('ada', `POST /roles/${(await careful()).id}/permissions`, theirs)
  await button(page, 'Save').click()
  await expect(button(page, 'Save')).toBeHidden()
  // Exactly two records for this workspace, in this order: the one from the ticked box, then the
  // one added meanwhile.
  expect((await careful()).permissions.filter((record) => record.project_id === project_id)).toMatchObject([
    { object_type: 'card_group' },
    theirs,
  ])

  await show(page, 'Webhooks')
  const path = `projects/${project_id}/webhooks` as const
  const hooks = () => askAs<ProjectWebhook[]>('ben', `GET /${path}`)
  const [{ id, url, active, events }] = await hooks()
  await row(page, url).getByLabel('Edit').click()
  await page.getByRole('checkbox', { name: 'Views' }).check()
  // Ben changes the address, flips `active` and adds `log_*` while Ada's form is open with only
  // `view_*` added.
  const moved = { url: 'https://example.com/moved', active: !active, events: [...events, 'log_*'] }
  await askAs('ben', `PUT /${path}/${id}`, moved)
  await button(page, 'Save').click()
  await expect(row(page, moved.url)).toBeVisible()
  // Each side's change survives: the address and `active` are Ben's, and the events are the old
  // ones with `view_*` and `log_*` behind them.
  expect((await hooks())[0]).toMatchObject({ ...moved, events: [...events, 'view_*', 'log_*'] })

  // The page must hear again, or it couldn't learn that the workspace is gone and close the
  // dialog.
  await request.post('/test/sockets', { data: { silence: false } })
  await askAs('ben', 'DELETE /projects/support-desk')
  await expect(settings(page)).toBeHidden()
})

test('the contexts of an older workspace are converted, at the second try', async ({
  page,
  signInAs,
  request,
  askAs,
}) => {
  await signInAs('chiara', '/p/old-fair-stand')
  // These would be lost if nothing were chosen. Keeping the groups of Supplier saves Nordlicht, so
  // the result at the end has it but neither "Deleted" nor "Some day".
  await expect(page.locator('.group-fate.deleted')).toHaveText(['Deleted', 'Some day', 'Nordlicht'])
  await page.getByRole('region', { name: 'Supplier', exact: true }).getByLabel('Keep all groups').check()
  await request.post('/test/rules', {
    data: { path: '/group-types', method: 'PUT', times: 1, status: 403, error: 'No' },
  })
  const proceed = page.getByRole('button', { name: 'Proceed' })
  // The first try is refused. The second click follows without choosing again, so the choice for
  // Supplier has to outlast the refusal.
  await proceed.click()
  await readAlert(page, 'No')
  // The page loads itself anew after the conversion. The wait starts together with the click, so
  // that this load isn't missed, and the server is asked only afterwards.
  await Promise.all([page.waitForEvent('load'), proceed.click()])

  const types = await askAs<{ id: number }[]>('chiara', 'GET /projects/old-fair-stand/group-types')
  const groups = await Promise.all(
    types.map(({ id }) => askAs<{ title: string }[]>('chiara', `GET /group-types/${id}/groups`)),
  )
  expect(
    groups
      .flat()
      .map(({ title }) => title)
      .sort(),
  ).toEqual(['Done', 'Nordlicht', 'Paid', 'Painting', 'To do'])
})
