/*
 * Tests the widgets of card fields, first every type by mouse, thumb and keyboard, then the harder
 * moments: wrong passwords, refusals, oversized files, late editors, a slow server and links
 * between cards. Each test makes its own card through cardWith and opens it as Ada. Trouble is
 * staged in two ways, by rules posted to /test/rules that make the server refuse, and by routes
 * that delay requests in the browser. Results are checked on the page and, through card.stored, on
 * the server.
 */
import type { Locator, Page } from '@playwright/test'
import type { FieldTypeName, View } from '../../src/services/records.ts'
import { cardWith, everyType, fieldOn, fillEveryField, popupOn } from './everyField'
import { button } from './fieldCases'
import { expect, phone, test } from '../fixture'

// Each of several hundred presses would wait for a menu to stop moving.
const still = { reducedMotion: 'reduce' } as const
// This reaches the page fixture. Pages from openAs are handed the same setting with their device.
test.use({ contextOptions: still, actionTimeout: 30_000 })

/**
 * A dialog that is fading out is left out, or it could be mistaken for the next one.
 */
const alertOn = (page: Page) => page.locator('[role=alertdialog]:not(.modal-leave-active)')

/**
 * Each way pairs a device with a press, and becomes a test of its own. Tapping needs a device with
 * touch.
 */
const ways = {
  mouse: { device: {}, press: (target: Locator) => target.click() },
  thumb: { device: phone, press: (target: Locator) => target.tap() },
  keyboard: {
    device: {},
    press: async (target: Locator) => {
      // Unlike click and tap, press() does not wait for the element to be enabled, and the key
      // would be lost.
      await expect(target).toBeEnabled()
      // A popup's field takes the focus after 200 ms, and could get the key. Timers run in their order.
      await target.evaluate(async (element) => {
        if (element.closest('.drop, .modal-window')) await new Promise((done) => setTimeout(done, 200))
      })
      await target.press('Enter')
    },
  },
}

for (const [way, { device, press }] of Object.entries(ways)) {
  test(`every type goes through its widget to the server and back, by ${way}`, async ({ askAs, openAs }) => {
    test.slow()
    const card = await cardWith(askAs, everyType)
    const page = await openAs('ada', card.route, { ...device, ...still })
    // What reaches a colleague does not depend on the way in which it was entered.
    const colleagues = way === 'mouse' ? [await openAs('ben', card.route, still)] : []
    // The first page does the entering; any others are compared with the same expectations.
    await fillEveryField(card, [page, ...colleagues], press)
  })
}

test('a secret outlasts wrong passwords, a dismissed question, a refusal and a colleague', async ({
  askAs,
  page,
  request,
  signInAs,
}) => {
  const card = await cardWith(askAs, ['encrypted_text'])
  await signInAs('ada', card.route)
  const field = fieldOn(page, 'encrypted_text')
  const input = field.getByRole('textbox')
  const question = alertOn(page)
  const stored = () => card.stored('encrypted_text')
  const unlock = () => button(field, 'Unlock encrypted_text').click()
  // Filling leaves the focus in the input, so the Enter that follows answers the question.
  async function answer(password: string): Promise<void> {
    await question.locator('input').fill(password)
    await page.keyboard.press('Enter')
  }

  await input.fill('pin')
  // Ben stores another value while "pin" is typed but unsent. The typed text must outlast this as
  // well as the cancelled question.
  await card.store('encrypted_text', 'abcdef')
  await input.press('Enter')
  await button(question, 'Cancel').click()
  await expect(input).toHaveValue('pin')
  // Posted after Ben's store, which goes to the same path and could have used up the single
  // refusal. The first attempt below meets it, the second is let through.
  await request.post('/test/rules', {
    data: { path: '/attributes/', method: 'POST', status: 403, error: 'Not now', times: 1 },
  })
  await input.press('Enter')
  await answer('sesame')
  await expect(question).toContainText('Not now')
  await page.keyboard.press('Escape')
  await input.press('Enter')
  await answer('sesame')
  await expect(field).toContainText('***********')
  // Kept for the end, where it shows that a wrong password has not led to a changed secret.
  const secret = await stored()

  await unlock()
  await answer('wrong')
  await expect(question).toContainText('Wrong password')
  // This one happens to make readable text of so short a secret.
  await answer('lamp')
  await expect(input).toBeEditable()
  await expect(input).toBeFocused()
  await expect(input).not.toHaveValue('pin')
  // The x is taken back at once, so Enter leaves the misread text as it was. Storing it would
  // replace the real secret with an encryption of the wrong text.
  for (const key of ['End', 'x', 'Backspace', 'Enter']) await page.keyboard.press(key)
  await unlock()
  await answer('sesame')
  await expect(input).toHaveValue('pin')
  expect(await stored()).toBe(secret)
})

test('a refusal says why, shows the stored value and keeps what was typed', async ({
  askAs,
  page,
  request,
  signInAs,
}) => {
  const card = await cardWith(askAs, ['date', 'labels', 'files'])
  await signInAs('ada', card.route)
  const [date, labels, files] = ['date', 'labels', 'files'].map((type) => fieldOn(page, type))
  const refusal = { method: 'POST', status: 403, error: 'Not now' }
  // These carry no number of times and stay until they are deleted, shortly before the retry.
  // Clearing and entering may use different methods, so both are refused.
  await request.post('/test/rules', {
    data: [
      { ...refusal, path: '/attributes/' },
      { ...refusal, path: '/attributes/', method: 'DELETE' },
      { ...refusal, path: '/files' },
    ],
  })
  // Dismissing the alert matters too: the next refusal has to bring up a new one.
  async function isRefused(): Promise<void> {
    await expect(alertOn(page)).toContainText('Not now')
    await button(alertOn(page), 'OK').click()
  }

  await button(date, 'Clear').click()
  await isRefused()
  // The date that cardWith stored, so the field has gone back to what the server holds.
  await expect(date).toContainText('March 20, 2031')

  await labels.getByRole('combobox').fill('Fragile')
  await page.keyboard.press('Enter')
  await isRefused()
  await expect(labels.getByRole('combobox')).toHaveValue('Fragile')

  await button(files, 'Attach files').click()
  await page.getByPlaceholder('Paste link here').fill('https://example.com/plan.pdf')
  await page.keyboard.press('Enter')
  await isRefused()
  await expect(page.getByPlaceholder('Paste link here')).toHaveValue('https://example.com/plan.pdf')
  // The drop is still open after the refused link, and the file is set on its input without a
  // chooser.
  await popupOn(page)
    .locator('input[type=file]')
    .setInputFiles({ name: 'notes.txt', mimeType: 'text/plain', buffer: Buffer.from('Hello') })
  await isRefused()
  await expect(files.getByRole('progressbar')).toHaveCount(0)
  // The reload comes while files are still refused, so it cannot send the file by itself. That
  // "Try again" works afterwards shows that the file was kept across it.
  await page.reload()
  await request.delete('/test/rules')
  await button(files, 'Try again').click()
  await expect(button(files, 'Options of notes.txt')).toBeVisible()
  await expect(button(files, 'Try again')).toBeHidden()
})

test('a file that is too large holds no others back, and is named', async ({
  askAs,
  page,
  request,
  signInAs,
}) => {
  const card = await cardWith(askAs, ['files'])
  await signInAs('ada', card.route)
  const files = fieldOn(page, 'files')
  // All in one request, then the first of them alone.
  const tooLarge = { path: '/files', method: 'POST', status: 413, error: 'request file too large', times: 2 }
  await request.post('/test/rules', { data: tooLarge })
  await button(files, 'Attach files').click()
  // The order counts. The second refusal falls on the first file sent alone, which makes film.mp4
  // the one that is named. The files are a few bytes long; the size exists in the rule alone.
  const chosen = ['film.mp4', 'notes.txt', 'plan.txt'].map((name) => ({
    name,
    mimeType: 'text/plain',
    buffer: Buffer.from(name),
  }))
  await popupOn(page).locator('input[type=file]').setInputFiles(chosen)
  await expect(alertOn(page)).toContainText('film.mp4: The file is too large.')
  await button(alertOn(page), 'OK').click()
  for (const name of ['notes.txt', 'plan.txt'])
    await expect(button(files, `Options of ${name}`)).toBeVisible()
  await expect(files.getByRole('listitem').filter({ hasText: 'Not sent yet' })).toContainText('film.mp4')
})

/**
 * In the order in which Tab passes the columns. A part of a name is enough to pick: "Ger" gives
 * Germany, "chi" gives chiara. "1.250,5" is read with a comma for the decimals as 1250.5. For the
 * date nothing is typed, so passing through must leave the date from cardWith alone.
 */
const typedAhead: [FieldTypeName, typed: string, stored: unknown][] = [
  ['text', 'Oak', 'Oak'],
  ['number', '1.250,5', 1250.5],
  ['size', 'XL', 'XL'],
  ['remote_choice', 'Ger', [['de', 'Germany']]],
  ['date', '', '2031-03-20'],
  ['labels', 'urgent', [['urgent', null]]],
  ['members', 'chi', [expect.objectContaining({ username: 'chiara' })]],
  ['time', '1:30', '1:30'],
]

for (const late of [150, 700]) {
  test(`what is typed waits for its editors, which come ${late} ms late`, async ({
    askAs,
    page,
    signInAs,
  }) => {
    // The same list makes the fields and the visible columns, so the typing below meets the
    // columns in the order of the rows.
    const types = typedAhead.map(([type]) => type)
    const card = await cardWith(askAs, ['content', ...types])
    const settings = { mode: 'table', mode_options: { showUngroupedCards: true, visible_attributes: types } }
    const view = await askAs<View>('ada', 'POST /views', { project_id: 1, name: 'Typing', ...settings })
    // The query has to stand before the hash: "/p/spring-launch#7" with view 3 becomes
    // "/p/spring-launch?view=3#7".
    await signInAs('ada', card.route.replace('#', `?view=${view.id}#`))
    const content = fieldOn(page, 'content')
    await expect(button(content, 'Click to add a content')).toBeVisible()
    // Set up once the card is on screen, so the delay falls on scripts that are loaded later, not
    // on the start of the page.
    await page.route('**/*.js', async (route) => {
      await new Promise((resolve) => setTimeout(resolve, late))
      await route.continue()
    })

    await page.context().grantPermissions(['clipboard-write'])
    await page.evaluate(() => navigator.clipboard.writeText('box of 12'))
    await button(content, 'Click to add a content').click()
    // No wait for the editor here. Typed and pasted text must both be kept, and in this order.
    await page.keyboard.type('Next ')
    await page.keyboard.press('Control+v')
    await expect(content).toContainText('Next box of 12')
    await page.keyboard.press('Control+Enter')
    await expect.poll(() => card.stored('content')).toBe('Next box of 12')

    await button(page.locator('.card-view'), 'Close').click()
    await page.locator('.table-view-row', { hasText: 'Every field' }).locator('.is-text').click()
    // Typing and tabbing go on without looking at the page, so keys can be ahead of the editor
    // they are meant for.
    for (const [, typed] of typedAhead) {
      await page.keyboard.type(typed)
      await page.keyboard.press('Tab')
    }
    // The type is passed as the message, so a failure names its field.
    for (const [type, , stored] of typedAhead)
      await expect.poll(() => card.stored(type), type).toEqual(stored)
  })
}

test('picks show before a slow server has answered, and build on each other', async ({
  askAs,
  page,
  signInAs,
}) => {
  const card = await cardWith(askAs, ['choice', 'size', 'likes'])
  // Stored before the page opens, so that the picks below have a choice to start from.
  await card.store('choice', ['Ship'])
  await signInAs('ada', card.route)
  const [choice, size, likes] = ['choice', 'size', 'likes'].map((type) => fieldOn(page, type))
  let answer!: () => void
  const answered = new Promise<void>((resolve) => (answer = resolve))
  // Every request to a field of a card waits on one promise. What shows until answer() is called
  // therefore cannot rest on a reply.
  await page.route('**/cards/*/attributes/**', (route) => answered.then(() => route.continue()))

  await button(choice, 'Ship').click()
  // From Ship, the first pick makes Ship and Air, the second takes Ship away. If the second
  // started from the last confirmed value, Air would be lost.
  for (const label of ['Air', 'Ship']) await button(popupOn(page), label).click()
  await page.keyboard.press('Escape')
  await button(size, 'No selection').click()
  await button(popupOn(page), 'XL').click()
  await button(likes, 'Like 0').click()
  await expect(button(choice, 'Air')).toBeVisible()
  await expect(size).toContainText('XL')
  await expect(likes).toContainText('Voters: 1')

  answer()
  await expect.poll(() => card.stored('size')).toBe('XL')
  // The answers arrive late, and the outcome must still be that of both picks together.
  await expect.poll(() => card.stored('choice')).toEqual([['Air', 'Air']])
})

test('a card is linked by browsing, once, and finds the card that refers to it', async ({
  askAs,
  page,
  signInAs,
}) => {
  // No fields are added here; the test uses "Blocked by", which the card has without them.
  const card = await cardWith(askAs, [])
  await signInAs('ada', card.route)
  const field = fieldOn(page, 'Blocked by')
  const dialog = popupOn(page)
  // Leaves the dialog open with the card chosen, so that the caller can add it, or find that it
  // cannot.
  async function choose(): Promise<void> {
    await button(field, 'Add').click()
    await dialog.getByLabel('Search').fill('Order 400 sample')
    await page.keyboard.press('Enter')
    await dialog.getByText('Order 400 sample boxes').click()
  }

  await choose()
  await button(dialog, 'Add').click()
  await expect(dialog).toHaveCount(0)
  await choose()
  // The card is linked already, so choosing it again must not offer to add it.
  await expect(button(dialog, 'Add')).toBeDisabled()
  await button(dialog, 'Cancel').click()
  await button(field, 'See cards referencing this one').click()
  // A link counts in one direction: this card refers to another, and nothing refers to it.
  await expect(field).toContainText('No other cards referencing this one')

  await field.getByText('Order 400 sample boxes').click()
  await expect(page.getByRole('dialog', { name: 'Order 400 sample boxes' })).toBeVisible()
  // The opened card has a field of the same name, so the locator now matches more than one. The
  // last belongs to the card on top, and there the link is seen from its other end.
  await button(field.last(), 'See cards referencing this one').click()
  await expect(field.last()).toContainText(/card\(s\) referencing this one:.*Every field/)
})
