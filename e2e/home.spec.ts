/*
 * Checks that stored user settings decide the start page and the release notes, and that the
 * sidebar's menus can be worked with Enter alone.
 */
import { expect, test } from './fixture'

test('the sidebar leads by keyboard, and home is where the user wants it', async ({
  page,
  askAs,
  signInAs,
}) => {
  const params = { inboxAsHome: true, release_notes_version_read: '8.12.0' }
  // The settings are stored before the sign-in, because the first page already depends on them.
  await page.request.post('/test/user', { data: { user: 'ada', app_params: params } })
  await signInAs('ada', '/')
  await expect(page).toHaveURL(/#\/inbox$/)

  await page.locator('.release-modal-v10-0-0 footer').getByRole('button', { name: 'Close' }).click()
  // The click does not wait for the server to save, so the user is asked for repeatedly.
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
