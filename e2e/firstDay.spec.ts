/*
 * Follows two people through states that outlast a single page: a newcomer from signing up to the
 * end of the tour, and a member who clears the offline data while a card still waits to be sent.
 * The second journey depends on when the connection is cut and restored, so its steps can't be
 * reordered.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './fixture'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

test('a new person signs up, starts from a template and is shown around their own board', async ({
  page,
  askAs,
}) => {
  await page.goto('/')
  // Listening starts before the click, so the window can't open unnoticed. The account is made in
  // that window, and the journey then goes on in `page`.
  const [signUp] = await Promise.all([page.waitForEvent('popup'), button(page, 'Signup').click()])
  await signUp.getByLabel('Username').fill('sam')
  await signUp.getByLabel('E-mail').fill('sam@example.org')
  await signUp.getByLabel('Password').fill('long enough')
  await button(signUp, 'Create account').click()

  await page.getByLabel('Full name:').fill('Sam Ito')
  await page.getByRole('radio', { name: 'Product' }).check()
  await button(page, 'Create your first workspace').click()

  await page
    .getByRole('region', { name: 'Product templates' })
    .getByRole('button', { name: 'Bug tracker' })
    .click()
  // An image has a natural width of 0 until it has loaded, and keeps it if loading fails, so this
  // proves that the picture arrived.
  await expect(page.locator('.template-view img')).not.toHaveJSProperty('naturalWidth', 0)
  await button(page, 'Use this template').click()
  await page.getByLabel('Workspace name:').fill('Our bugs')
  await button(page, 'Create').click()
  await expect(page.getByRole('article', { name: 'Checkout fails for guests' })).toBeVisible()

  const tour = page.getByRole('complementary', { name: 'Workspace tour' })
  // Four steps, each with a video whose width is 0 until its metadata are there. The last one
  // offers "Close" instead of "Next".
  for (const name of ['Next', 'Next', 'Next', 'Close']) {
    await expect(tour.locator('video')).not.toHaveJSProperty('videoWidth', 0)
    await tour.getByRole('button', { name, exact: true }).click()
  }
  await expect(tour).toBeHidden()
  // Polled, because the server may learn of the finished tour after it has left the screen. The
  // cast is needed as `askAs` accepts only the known people.
  await expect
    .poll(() => askAs('sam' as never, 'GET /me'))
    .toMatchObject({ display_name: 'Sam Ito', onboarded: ['user', 'project'] })
})

test('clearing the offline data keeps what waits to be sent, and the workspaces come back', async ({
  signInAs,
  context,
}) => {
  const page = await signInAs('ada', '/account')
  await expect(button(page, 'Security')).toBeVisible()
  await expect(button(page, 'Clear offline data')).toBeVisible()
  await page.goto('/#/p/band-rehearsals')
  await button(page, 'Add card').first().click()
  // Without this wait the title could be typed before the field has the focus, and be lost.
  await expect(page.getByRole('textbox')).toBeFocused()
  await context.setOffline(true)
  await page.keyboard.type('Night ferry')
  await page.keyboard.press('Enter')
  await page.keyboard.press('Escape')

  // Only the part after `#` changes, so the document stays and no connection is needed.
  await page.goto('/#/account')
  await expect(button(page, 'Clear offline data')).toBeVisible()
  // "Security" was visible online, so its absence shows that the page is treating itself as
  // offline before the data are cleared.
  await expect(button(page, 'Security')).toBeHidden()
  await button(page, 'Clear offline data').click()
  await page.getByRole('alertdialog').getByRole('button').click()
  // The connection returns only after the clearing, so "Night ferry" can appear later only if the
  // waiting card survived it.
  await context.setOffline(false)

  await page.goto('/#/dashboard')
  await page.getByRole('main').getByText('Band rehearsals').first().click()
  await expect(page.getByRole('article', { name: 'Night ferry' })).toBeVisible()
})
