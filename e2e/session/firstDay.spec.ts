/*
 * Walks through what people meet before and around their first workspace: signing up from the home
 * page, from a template and from a demonstration link, and later clearing the offline data of an
 * account. The three sign-up tests end in a workspace that the page itself has to have made. The
 * last test starts signed in, goes offline with a card half entered, and checks that the card
 * outlives the clearing.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../fixture'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/**
 * Takes the page that holds the form, because the home page opens it in a popup while a template
 * shows it in the same tab.
 */
async function signUpAsSam(form: Page) {
  await form.getByLabel('Username').fill('sam')
  await form.getByLabel('E-mail').fill('sam@example.org')
  await form.getByLabel('Password').fill('long enough')
  await button(form, 'Create account').click()
}

test('a new person signs up, starts from a template and is shown around their own board', async ({
  page,
  askAs,
}) => {
  await page.goto('/')
  // The wait for the popup stands before the click in the array, so it is already listening when
  // the window opens.
  const [signUp] = await Promise.all([page.waitForEvent('popup'), button(page, 'Signup').click()])
  await signUpAsSam(signUp)

  await page.getByLabel('Full name:').fill('Sam Ito')
  await page.getByRole('radio', { name: 'Product' }).check()
  await button(page, 'Create your first workspace').click()

  await page
    .getByRole('region', { name: 'Product templates' })
    .getByRole('button', { name: 'Bug tracker' })
    .click()
  // An image has a natural width of 0 until it has loaded, and keeps it when loading fails. The
  // assertion repeats, so this waits for a real picture.
  await expect(page.locator('.template-view img')).not.toHaveJSProperty('naturalWidth', 0)
  await button(page, 'Use this template').click()
  await page.getByLabel('Workspace name:').fill('Our bugs')
  await button(page, 'Create').click()
  await expect(page.getByRole('article', { name: 'Checkout fails for guests' })).toBeVisible()

  const tour = page.getByRole('complementary', { name: 'Workspace tour' })
  for (const name of ['Next', 'Next', 'Next', 'Close']) {
    // The width of a video is 0 until its metadata has arrived. With three times "Next" and one
    // "Close", four steps are checked, and a step without a working video stops the test there.
    await expect(tour.locator('video')).not.toHaveJSProperty('videoWidth', 0)
    await tour.getByRole('button', { name, exact: true }).click()
  }
  await expect(tour).toBeHidden()
  // Polls, as the server may learn of the finished tour after it has vanished from the screen.
  // Further properties of the user are ignored, but the list under onboarded must match in length
  // and order.
  await expect
    .poll(() => askAs('sam' as never, 'GET /me'))
    .toMatchObject({ display_name: 'Sam Ito', onboarded: ['user', 'project'] })
})

test('who signs up from a template is signed in at once, and finds their copy', async ({ page }) => {
  await page.goto('/#/templates')
  await page.getByRole('button', { name: 'Hiring' }).click()
  await button(page, 'Use this template').click()
  await signUpAsSam(page)
  await button(page, 'Create your first workspace').click()
  await expect(page.getByRole('main').getByRole('link', { name: 'Hiring' }).first()).toBeVisible()
})

test('a demonstration takes an address alone, also after a walk through the groups', async ({ page }) => {
  await page.goto('/#/templates/product?demo=fair')
  // The first round leaves the template through the group link, the second opens it again and uses
  // it. The demonstration from the address therefore has to survive the walk.
  for (const next of [page.getByRole('link', { name: '#Product' }), button(page, 'Use this template')]) {
    await page.getByRole('button', { name: 'Bug tracker' }).click()
    await next.click()
  }
  await page.getByLabel('Your work email address').fill('sam@lumen.co.uk')
  await button(page, 'Accept terms and sign up').click()
  await expect(page.getByRole('article', { name: 'Checkout fails for guests' })).toBeVisible()
  // Without a password, the cookie is the only way back in after the browser was closed.
  const [{ expires }] = await page.context().cookies()
  // The cookie counts in seconds, the clock in milliseconds. A cookie that ends with the browser
  // has -1 here, which gives -1000 and fails.
  expect(expires * 1000).toBeGreaterThan(Date.now())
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
  await expect(page.getByRole('textbox')).toBeFocused()
  // The entry field was opened with a connection, but the title is typed without one, so the card
  // can't have reached the server when the data are cleared.
  await context.setOffline(true)
  await page.keyboard.type('Night ferry')
  await page.keyboard.press('Enter')
  await page.keyboard.press('Escape')

  // Only the part behind the # changes, so the browser needs no document from the server and this
  // works offline.
  await page.goto('/#/account')
  await expect(button(page, 'Clear offline data')).toBeVisible()
  await expect(button(page, 'Security')).toBeHidden()
  await button(page, 'Clear offline data').click()
  // The button is given no name, so the dialog must have exactly one, or the locator is refused as
  // ambiguous.
  await page.getByRole('alertdialog').getByRole('button').click()
  await context.setOffline(false)

  await page.goto('/#/dashboard')
  await page.getByRole('main').getByText('Band rehearsals').first().click()
  // The board has to be fetched anew after the clearing, while the card can come from nowhere but
  // what was waiting to be sent.
  await expect(page.getByRole('article', { name: 'Night ferry' })).toBeVisible()
})
