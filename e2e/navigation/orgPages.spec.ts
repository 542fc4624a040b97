/*
 * Takes away what a user is looking at, be it membership, an organisation or a team, and checks
 * that the page moves to one that still exists without leaving a dialog behind. Some changes are
 * made by the user and others by a colleague while the page is open, so the page has to react
 * without being reloaded. `inFocus` is stored through the API before the user's page opens.
 */
import { expect, test } from '../fixture'

const inFocus = { params: { appContextFocus: ['org', 1] }, merge: true }

test('who leaves the organisation in focus, or is removed from it, ends on the dashboard', async ({
  page,
  signInAs,
  openAs,
  askAs,
}) => {
  await askAs('ben', 'PUT /app-params', inFocus)
  await askAs('chiara', 'PUT /app-params', inFocus)
  // Chiara's page stays open and untouched while Ada removes her below; it has to find its own way
  // to the dashboard.
  const chiara = await openAs('chiara', '/o/acme')
  await expect(chiara.getByRole('heading', { name: 'Teams', exact: true })).toBeVisible()

  await signInAs('ada', '/o/acme/members')
  // The filter ignores case and leaves one row, which the click on "Remove this member" relies on:
  // Playwright refuses a locator with several matches. The heading still counts all ten.
  await page.getByLabel('Filter members').fill('CHIARA@')
  await expect(page.getByText('10 members')).toBeVisible()
  await page.getByLabel('Remove this member').click()
  await page.getByRole('alertdialog').getByRole('button').last().click()
  await expect(page.getByText('9 members')).toBeVisible()
  await expect(chiara).toHaveURL(/#\/dashboard$/)

  const ben = await openAs('ben', '/o/acme/members')
  await ben.locator('.org-page-header').getByLabel('Settings').click()
  await expect(ben.getByText('Leave organization')).toBeVisible()
  // Checked after "Leave organization" is visible, because in a closed menu this entry would be
  // hidden as well.
  await expect(ben.getByText('Manage workspace roles')).toBeHidden()
  await ben.getByText('Leave organization').click()
  await ben.getByRole('button', { name: 'Leave', exact: true }).click()
  await expect(ben).toHaveURL(/#\/dashboard$/)
  for (const gone of [chiara, ben]) await expect(gone.getByRole('alertdialog')).toBeHidden()
})

test('an organisation in focus that cannot be read is reported once', async ({
  page,
  signInAs,
  askAs,
  request,
}) => {
  await askAs('ben', 'PUT /app-params', inFocus)
  // Nine failures instead of one, so that repeated attempts to read the organisation fail too. If
  // the message stood on the page twice, `getByText` would match both and the check would fail.
  await request.post('/test/rules', {
    data: { path: '/organizations/acme', method: 'GET', status: 500, times: 9 },
  })
  await signInAs('ben', '/o/acme')
  await expect(page.getByText('This team does not exist or is not available offline!')).toBeVisible()
  await expect(page).toHaveURL(/#\/dashboard$/)
})

test('"Back" leaves no dialog over the next page', async ({ page, signInAs }) => {
  await signInAs('ada')
  await page.goto('/#/o/acme/members')
  await page.getByRole('button', { name: 'Invite' }).first().click()
  await expect(page.getByRole('dialog')).toBeVisible()
  await page.goBack()
  // The next page has to be there first; only then does the missing dialog mean anything.
  await expect(page.getByText('Spring launch').first()).toBeVisible()
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('the page of a team opens at its top, and gives way when a colleague deletes the team', async ({
  page,
  signInAs,
  askAs,
}) => {
  // A window of only 400 pixels in height makes the page scroll, so the heading is in view only if
  // the team's page opens at its top.
  await page.setViewportSize({ width: 390, height: 400 })
  await signInAs('chiara', '/o/acme')
  const tile = page.locator('.team-tile', { hasText: 'Design' })
  await tile.click()
  await expect(page.getByRole('heading', { name: /Acme\s\/ Design/ })).toBeInViewport()
  await page.getByRole('link', { name: 'Members', exact: true }).click()
  await expect(page.getByLabel('Filter members')).toBeVisible()

  // Chiara is on the team's list of members at this moment, and is expected to be led up to the
  // organisation.
  await askAs('ada', 'DELETE /organizations/acme/teams/design')
  await expect(page).toHaveURL(/#\/o\/acme$/)
  await expect(tile).toHaveCount(0)
  // The workspace outlives the team; only the team's name disappears from its tile.
  await expect(page.locator('.project-tile', { hasText: 'Brand refresh' })).not.toContainText('Design')
})
