/*
 * Covers what differs when the application is used by touch: sheets and comments above an
 * on-screen keyboard, focus after a tap, the way from the inbox to a card and back, and two-factor
 * setup without scanning. The first two tests share raiseKeyboard, which changes what
 * visualViewport reports and leaves the size of the page alone. The others need no keyboard and go
 * by focus, position and address.
 */
import type { Page } from '@playwright/test'
import type { Card, Project } from '../../src/services/records'
import { codeAt } from '../../server/user/twoFactor'
import { expect, phone, test } from '../fixture'

test.use(phone)

/** Safari leaves the page as high as it was. Other browsers shrink it. */
const raiseKeyboard = (page: Page, seen: { offsetTop: number; height: number }) =>
  page.evaluate((seen) => {
    // The properties are read-only getters on the prototype, so they are shadowed by values on the
    // object itself. These can't be redefined: a second call with other numbers on the same page
    // would throw. The page notices the change only through the resize event sent afterwards.
    for (const [name, value] of Object.entries(seen)) Object.defineProperty(visualViewport, name, { value })
    visualViewport!.dispatchEvent(new Event('resize'))
  }, seen)

test('a picker shows its choices, and lies above the keyboard of an iPhone once its filter is tapped', async ({
  page,
  signInAs,
}) => {
  await signInAs('ada', '/p/spring-launch#1')
  await page.getByRole('button', { name: 'This quarter' }).tap()
  const picker = page.getByRole('dialog', { name: 'This quarter' })
  // The current choice gets the focus, not the filter, so opening the picker doesn't bring up the
  // keyboard.
  await expect(picker.getByRole('button', { name: 'This quarter', exact: true })).toBeFocused()
  await picker.getByRole('textbox').tap()
  await expect(picker.getByRole('textbox')).toBeFocused()

  const seen = { offsetTop: 40, height: 460 }
  await raiseKeyboard(page, seen)
  const bottom = () => picker.evaluate((sheet) => sheet.getBoundingClientRect().bottom)
  // The visible part starts 40 pixels down and is 460 high, so the sheet has to end at 500. Ending
  // at the bottom of the page, it would lie behind the keyboard.
  await expect.poll(bottom).toBe(seen.offsetTop + seen.height)
})

test('a comment stays above the keyboard of an iPhone that is set to less motion', async ({
  page,
  signInAs,
}) => {
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await signInAs('ada', '/p/spring-launch#1')
  await page.getByRole('button', { name: /^Write a comment/ }).tap()
  const text = page.locator('.content-composer [contenteditable]')
  await expect(text).toBeFocused()
  await raiseKeyboard(page, { offsetTop: 0, height: 508 })
  await expect.poll(async () => (await text.boundingBox())!.y).toBeLessThan(508)
})

test('"Invite new members" leads to the field for them', async ({ page, signInAs }) => {
  await signInAs('ada', '/p/spring-launch')
  await page.getByRole('button', { name: 'Board menu' }).tap()
  await page.getByRole('button', { name: 'Invite new members' }).tap()
  const field = page.getByRole('combobox', { name: 'Invite people' })
  await expect(field).toBeFocused()
  await expect(field).toBeInViewport({ ratio: 1 })
})

test('from the inbox, a card opens at what has been said since, and again on the way back from its board', async ({
  page,
  askAs,
  signInAs,
}) => {
  const { top_level_card_id } = await askAs<Project>('ben', 'GET /projects/spring-launch')
  const cards = await askAs<Card[]>('ben', `GET /cards/${top_level_card_id}/children?per_page=100`)
  // The card is found by its ref, so the test needn't know its id or title. Without such a card,
  // the destructuring throws.
  const { id, title } = cards.find(({ ref }) => ref === 1)!
  await askAs('ben', `POST /cards/${id}/comments`, { message: 'Is it red, @ada?' })
  await signInAs('ada', '/inbox')
  await page.getByRole('link', { name: title }).tap()
  const said = page.locator('.card-view').getByText('Is it red')
  // Nothing has scrolled so far, so the card itself must have opened at the new comment.
  await expect(said).toBeInViewport({ ratio: 1 })

  await page.getByRole('navigation', { name: 'Parents' }).getByRole('link').tap()
  await expect(page.getByRole('button', { name: 'Board menu' })).toBeVisible()
  await page.goBack()
  await expect(said).toBeVisible()
  await page.getByRole('button', { name: 'Back', exact: true }).tap()
  await expect(said).toHaveCount(0)
  await expect(page).toHaveURL(/inbox$/)
  // The arrow was no new step, which would let the next "Back" open the card again.
  await page.goForward()
  await expect(said).toBeVisible()
})

test('a phone that cannot scan its own screen sets up a second factor by a key', async ({
  page,
  signInAs,
}) => {
  await signInAs('ada', '/account#security')
  await page.getByRole('button', { name: 'Enable 2FA' }).tap()
  const key = await page.getByLabel('Or copy this key').inputValue()
  // A code counts for one step of 30 seconds, and the step is the number of whole ones since the
  // epoch: 89,999 ms gives 2, 90,000 ms gives 3. codeAt comes from the server's own module, so
  // both sides compute alike.
  await page.getByLabel('Enter a valid code').fill(codeAt(key, Math.floor(Date.now() / 30_000)))
  await page.getByRole('button', { name: 'Activate' }).tap()
  await expect(page.getByText('Note down the following one-time recovery password')).toBeVisible()
})
