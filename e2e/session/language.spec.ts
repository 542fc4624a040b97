/*
 * Switches the language of a signed-in user from English to German and looks at the same card
 * before and after. The date in its tooltip, the navigation, the lang attribute and the activity
 * text all have to follow. Meanwhile a listener, attached before the sign-in, collects requests
 * for locale files, and the list must still be empty at the end.
 */
import { expect, test } from '../fixture'

test('a new language reaches what was on screen before, and needs nothing of the server', async ({
  page,
  signInAs,
}) => {
  const fromServer: string[] = []
  page.on(
    'request',
    (request) => request.url().includes('/static/locales/') && fromServer.push(request.url()),
  )
  async function expectCardDate(written: RegExp): Promise<void> {
    await page.goto('/#/p/spring-launch#12')
    // While the card fills, the date may move away from the pointer.
    await expect(async () => {
      // Takes the pointer away first, so that each attempt begins a fresh hover. The short timeout
      // ends a failed attempt early and lets toPass start over.
      await page.mouse.move(0, 0)
      await page.locator('.card-view .entry-date').first().hover()
      await expect(page.locator('.tooltip')).toHaveText(written, { timeout: 500 })
    }).toPass()
  }

  await signInAs('ada')
  await expectCardDate(/ [AP]M$/)

  await page.goto('/#/account')
  await page.getByLabel('Language:').selectOption('de')
  await page.getByRole('button', { name: 'Update' }).first().click()
  await expect(page.getByLabel('Sprache:')).toHaveValue('de')
  await expect(page.getByRole('link', { name: 'Posteingang' })).toBeVisible()
  await expect(page.locator('html')).toHaveAttribute('lang', 'de')

  // Matches a day with a dot, a month, a year and 24-hour time, such as "3. März 2024 14:05",
  // where the English form ended in AM or PM.
  await expectCardDate(/^\d+\. \S+ \d{4} \d\d:\d\d$/)
  await expect(page.locator('.card-view')).toContainText('Ada Moreau hat diese Karte in To do verschoben')
  expect(fromServer).toEqual([])
})
