/*
 * Covers the start page and what can be reached from it: the user's chosen home, the menus for
 * organisations and help, and the workspace tiles. Each test prepares settings or data through
 * requests and signs in afterwards, so the app starts with them in place.
 */
import { expect, test } from '../fixture'

test('the sidebar leads by keyboard, and home is where the user wants it', async ({
  page,
  askAs,
  signInAs,
}) => {
  // The version marked as read is older than the notes that are shown; closing these must raise it
  // to 10.0.0 on the server.
  const params = { inboxAsHome: true, release_notes_version_read: '8.12.0' }
  await page.request.post('/test/user', { data: { user: 'ada', app_params: params } })
  await signInAs('ada', '/')
  await expect(page).toHaveURL(/#\/inbox$/)

  await page.locator('.release-modal-v10-0-0 footer').getByRole('button', { name: 'Close' }).click()
  await expect
    .poll(() => askAs('ada', 'GET /me'))
    .toMatchObject({ app_params: { release_notes_version_read: '10.0.0' } })

  const rail = page.getByRole('navigation', { name: 'Workspaces' })
  await rail.getByRole('button', { name: 'Ada Moreau' }).press('Enter')
  await page.getByRole('button', { name: 'Switch organization' }).press('Enter')
  await page.getByRole('button', { name: 'Create new organization' }).press('Enter')
  await expect(page.getByRole('dialog').getByText('Create a new organization')).toBeVisible()
  await expect(page).toHaveURL(/#\/dashboard$/)
})

test('the help menu leads to the support form, and a quick message to its request', async ({
  context,
  page,
  signInAs,
}) => {
  await page.request.post('/test/config', { data: { support_request_form_slug: 'bug-report' } })
  await signInAs('ada')
  async function openBy(name: string) {
    // The new tab comes only from the click, so this promise is not awaited yet: doing so would
    // wait for ever, and starting after the click could miss the tab.
    const opening = context.waitForEvent('page')
    await page.getByRole('button', { name }).click()
    return opening
  }

  await page.getByRole('button', { name: 'Help' }).click()
  await expect((await openBy('Open support form')).getByRole('button', { name: 'Submit' })).toBeVisible()

  await page.getByRole('button', { name: 'Help' }).click()
  await page.getByPlaceholder('Write your question or feedback').fill('The lamp flickers')
  // This "Submit" belongs to the quick message in the help menu, and the tab it opens must already
  // show the text that was sent.
  await expect((await openBy('Submit')).getByText('The lamp flickers').first()).toBeVisible()
})

test('home shows who works where, and archived workspaces on demand', async ({ page, askAs, signInAs }) => {
  // Archiving takes the numeric id, which is looked up by the workspace's slug.
  const { id } = await askAs<{ id: number }>('ada', 'GET /projects/scratchpad')
  await askAs('ada', `POST /projects/${id}/archive`, {})
  await signInAs('ada')
  const tile = (title: string) => page.locator('.project-tile', { hasText: title })
  await expect(tile('Parts catalogue').getByTitle('Chiara Conti')).toBeVisible()
  // A tile that has not been drawn yet counts as hidden too, so the check waits for another tile
  // first.
  await expect(tile('Scratchpad')).toBeHidden()
  await page.getByText('Show archives').click()
  await expect(tile('Scratchpad')).toBeVisible()
})
