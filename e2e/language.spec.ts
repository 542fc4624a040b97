/*
 * Opens the same card before and after a change from English to German, and expects dates, labels
 * and history in the new language without a single request for a locale file.
 */
import { expect, test } from './fixture'

test('a new language reaches what was on screen before, and needs nothing of the server', async ({ page, signInAs }) => {
  const fromServer: string[] = []
  // Registered before the sign-in, so that loading the app counts too.
  page.on('request', (request) => request.url().includes('/static/locales/') && fromServer.push(request.url()))
  const entryDate = page.locator('.card-view .entry-date').first()
  async function openCard(): Promise<void> {
    await page.goto('/#/p/spring-launch/12')
    // The tooltip with the full date exists only while the mouse is over the entry.
    await entryDate.hover()
  }

  await signInAs('ada')
  await openCard()
  await expect(page.getByRole('tooltip')).toHaveText(/ [AP]M$/)

  await page.goto('/#/account')
  await page.getByLabel('Language:').selectOption('de')
  await page.getByRole('button', { name: 'Update' }).first().click()
  await expect(page.getByLabel('Sprache:')).toHaveValue('de')
  await expect(page.getByRole('link', { name: 'Posteingang' })).toBeVisible()
  await expect(page.locator('html')).toHaveAttribute('lang', 'de')

  await openCard()
  // The German form has a day with a dot and a 24-hour clock, as in "3. Mai 2024 14:05".
  await expect(page.getByRole('tooltip')).toHaveText(/^\d+\. \S+ \d{4} \d\d:\d\d$/)
  await expect(page.locator('.card-view')).toContainText('Chiara Conti hat diese Karte nach To do verschoben')
  expect(fromServer).toEqual([])
})
