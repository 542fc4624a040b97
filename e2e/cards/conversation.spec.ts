/*
 * Tests the comments and logs of one card when something gets in the way: no connection, an ended
 * sign-in, late scripts, a lost answer or a colleague who writes meanwhile. The tests open the
 * same card by its route, write through the page, and where the page alone is no proof they ask
 * the server through askAs. Several hold back a request or the clock, so handlers must be in place
 * before the act that they are to catch.
 */
import type { Page, Route } from '@playwright/test'
import type { Project, ProjectMember, Role } from '../../src/services/records.ts'
import { type AskAs, expect, phone, test } from '../fixture'
import { desk, enter } from '../site'

/**
 * The part after the hash is the card's ref, the same 1 that cardPath looks for.
 */
const route = '/p/spring-launch#1'
/** What waits is sent ten seconds after the connection is back. */
const afterReplay = { timeout: 60_000 }

const comment = (page: Page, text: string) =>
  page.locator('.card-view-stream .card-comment', { hasText: text })
const editor = (page: Page) => page.getByRole('textbox', { name: 'Comment' })

/**
 * Keys go to whatever has the focus, so typing must not start until the editor has it.
 */
async function write(page: Page, text: string): Promise<void> {
  await page.getByRole('button', { name: /^Write a comment/ }).click()
  await expect(page.locator('.content-composer [contenteditable]')).toBeFocused()
  await page.keyboard.type(text)
}

/**
 * The server addresses a card by id, while the route knows its ref. Without a card of ref 1 this
 * throws.
 */
async function cardPath(askAs: AskAs): Promise<`/${string}`> {
  const cards = await askAs<{ id: number; ref: number }[]>('ben', 'GET /projects/spring-launch/cards')
  return `/cards/${cards.find(({ ref }) => ref === 1)!.id}`
}

test('a comment written offline waits, and arrives once after a restart', async ({
  signInAs,
  context,
  askAs,
}) => {
  const page = await signInAs('ada', route)
  await write(page, 'Written in the tunnel')
  await context.setOffline(true)
  // The page must have noticed the loss before the comment is sent, for this is about one that is
  // queued.
  await page.getByText('may not be up to date').waitFor()
  await page.getByRole('button', { name: 'Comment', exact: true }).click()
  await expect(comment(page, 'in the tunnel')).toContainText('Waiting for synchronization')

  // The page closes while still offline, so it cannot send the comment itself. The context lives
  // on with its storage, and the new page has to find the comment there.
  await page.close()
  await context.setOffline(false)
  const restarted = await enter(await context.newPage(), 'ada', route)
  // A list of one pattern also demands that exactly one comment matches, so a second copy would
  // fail here.
  await expect(comment(restarted, 'in the tunnel')).toHaveText([/ago/], afterReplay)
  const stream = await askAs<{ message: string }[]>('ben', `GET ${await cardPath(askAs)}/stream`)
  expect(stream.filter(({ message }) => message === 'Written in the tunnel')).toHaveLength(1)
})

for (const [where, device] of Object.entries({ 'at a desk': desk, 'on a phone': phone })) {
  test(`a comment waits for a sign-in beside its card ${where}`, async ({ openAs, request }) => {
    const page = await openAs('ada', route, device)
    await write(page, 'Too late')
    // The token goes after the text is typed, so that sending is what runs into the missing
    // sign-in.
    await request.delete('/test/token', { data: { user: 'ada' } })
    await page.getByRole('button', { name: 'Comment', exact: true }).click()
    const login = page.getByRole('status').getByRole('button', { name: 'Login' })
    await login.waitFor()
    await expect(comment(page, 'Too late')).toContainText('Ada Moreau')
    // Listening starts before the click, or the popup could open unnoticed.
    const window = page.waitForEvent('popup')
    await login.click()
    await (await window).getByRole('button', { name: 'Ada Moreau' }).click()
    await expect(comment(page, 'Too late')).toHaveText([/ago/], afterReplay)
  })
}

test('what a colleague writes arrives in one fetch, and leaves the draft where it is', async ({
  page,
  signInAs,
  askAs,
}) => {
  // The clock has to be installed before the page loads, so that the timers of the page run on it.
  await page.clock.install()
  await signInAs('farid', route)
  const path = await cardPath(askAs)
  await comment(page, 'price for Spain').waitFor()
  await write(page, 'Half a thought')
  const { y } = (await editor(page).boundingBox())!

  // For the page they come at once, however slowly the server takes them. What it was about to fetch goes out first.
  await page.clock.pauseAt(await page.evaluate(() => Date.now() + 1000))
  // Counting starts after the clock has stopped, so fetches made while the card was loading are
  // left out.
  let fetches = 0
  page.on('request', (request) => request.url().endsWith(`${path}/stream`) && fetches++)
  const refreshed = page.waitForRequest(`**${path}/stream`)
  await Promise.all(
    [1, 2, 3, 4].map((n) => askAs('ben', `POST ${path}/comments`, { message: `Remark ${n}` })),
  )
  // The clock still stands, so the four remarks appear without a timer of the page having fired.
  // The fetch is awaited after the clock runs again.
  await expect(comment(page, 'Remark')).toHaveCount(4)
  await page.clock.resume()
  await (await refreshed).response()
  await expect(editor(page)).toBeFocused()
  // The fetched stream may not push the editor by two pixels or more from where it stood before
  // the remarks.
  expect(Math.abs((await editor(page).boundingBox())!.y - y)).toBeLessThan(2)
  expect(fetches).toBe(1)

  await page.reload()
  await page.getByRole('button', { name: 'Resume your comment editing' }).click()
  await expect(editor(page)).toHaveText('Half a thought')

  const { id } = await askAs<Project>('ada', 'GET /projects/spring-launch')
  const roles = await askAs<Role[]>('ada', `GET /projects/${id}/roles`)
  const members = await askAs<ProjectMember[]>('ada', `GET /projects/${id}/members`)
  const farid = members.find(({ user }) => user?.username === 'farid')!
  const observer = roles.find(({ name }) => name === 'Observer')!
  // Farid loses his role while his draft is unsent. After the reload the draft must still be shown
  // to him.
  await askAs('ada', `PUT /projects/${id}/members/${farid.id}`, { role_id: observer.id })
  await page.reload()
  await page.locator('.stream-composer').getByRole('button', { name: 'View' }).click()
  await expect(page.getByRole('alertdialog')).toContainText('Half a thought')
})

test('what is typed before the editor has come goes on in it', async ({ signInAs }) => {
  const page = await signInAs('ada', route)
  await comment(page, 'price for Spain').waitFor()
  // The executor of the promise replaces this empty function at once, so the later call lets the
  // held requests go.
  let arrive = () => {}
  const arrival = new Promise<void>((resolve) => (arrive = resolve))
  // The card is already on screen, so this holds back what is loaded from now on, such as the
  // editor.
  await page.route('**/assets/**', async (request) => {
    await arrival
    await request.continue()
  })
  // The editor of an earlier comment has left the focus there. On the card, "r" would rename it.
  await page.getByRole('button', { name: /^Write a comment/ }).focus()
  await page.keyboard.type('Great')
  arrive()
  await expect(page.locator('.content-composer [contenteditable]')).toBeFocused()
  await page.keyboard.type(' work')
  await expect(editor(page)).toHaveText('Great work')
})

test('a log that was begun waits behind another tab, and what Enter sends stays as it is and arrives once', async ({
  signInAs,
}) => {
  const page = await signInAs('ada', route)
  const tab = (name: string) => page.locator('.panel-tab').getByRole('button', { name, exact: true })
  await page.getByRole('button', { name: 'log something' }).click()
  await page.getByRole('button', { name: 'Time spent', exact: true }).click()
  const hours = page.getByRole('textbox', { name: 'Hours' })
  await expect(hours).toBeFocused()
  await page.keyboard.type('2:21')
  await tab('Logs').click()
  await tab('Activity').click()
  await expect(hours).toHaveValue('2:21')
  // With a log, the server takes no other name for a field that it has.
  await page.locator('.log-composer').getByText('Hours', { exact: true }).dblclick()
  await expect(page.getByRole('textbox', { name: 'Name' })).toBeHidden()

  const arrived = new Promise<void>((resolve) => {
    // The server gets the log and answers, but the route is never fulfilled, so the page does not
    // learn of it. One time only: the second attempt goes through.
    const loseAnswer = (sent: Route) => sent.fetch().then(() => resolve())
    void page.route('**/logs', loseAnswer, { times: 1 })
  })
  await hours.press('Enter')
  // A key pressed after Enter must not change what has been sent, so the field still reads 2:21
  // and not 2:219.
  await page.keyboard.type('9')
  await arrived
  // The first round checks the value before a reload, the second after one. The last reload leaves
  // a fresh page for sending again.
  for (let reloads = 0; reloads < 2; reloads++) {
    await expect(hours).toHaveValue('2:21')
    await page.reload()
  }
  // The server already has this log from the lost attempt, so one entry at the end means that the
  // repeat was not added as another.
  await hours.press('Enter')
  await expect(hours).toBeHidden()
  await expect(page.locator('.card-log', { hasText: '2:21' })).toHaveCount(1)
})

test('a pasted picture joins the draft, and the comment takes the place of the pinned one', async ({
  signInAs,
}) => {
  const page = await signInAs('ada', route)
  await write(page, 'Look')
  await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(40, 40)
    // Chromium does not turn a canvas without a rendering context into a blob, so one is requested
    // though nothing is drawn.
    canvas.getContext('2d')
    const clipboardData = new DataTransfer()
    // The space and the brackets in the name are deliberate hurdles: the picture is looked up by
    // the whole name afterwards.
    clipboardData.items.add(new File([await canvas.convertToBlob()], 'a [1].png', { type: 'image/png' }))
    document.body.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }))
  })
  // The upload is held until the dialog has been seen without its Cancel button.
  await page.route('**/files', async (sent) => {
    // It is too late for that.
    const dialog = page.getByRole('dialog', { name: 'Paste image to' })
    await expect(dialog.getByRole('button', { name: 'Cancel' })).toBeHidden()
    await sent.continue()
  })
  await page.getByLabel('Image destination').selectOption('In a new comment')
  await page.getByRole('button', { name: 'Paste', exact: true }).click()
  await expect(editor(page).getByAltText('a [1].png')).toBeVisible()
  await page.getByRole('button', { name: 'Comment', exact: true }).click()

  await comment(page, 'Look').getByRole('button', { name: 'pin to the top' }).click()
  await expect(page.getByRole('region', { name: 'Pinned comment' }).getByAltText('a [1].png')).toBeVisible()
  await page.getByRole('button', { name: /^Show all/ }).click()
  // With the whole list shown, a count of one means that the earlier comment is no longer pinned.
  await expect(page.locator('.pinned-comment')).toHaveCount(1)
})

test('on a phone, a long comment leaves its button above the keyboard', async ({ openAs }) => {
  const page = await openAs('ada', route, phone)
  await write(page, 'Line\n'.repeat(25))
  // The lower viewport plays the part of the open keyboard, and a ratio of 1 asks for the whole
  // button.
  await page.setViewportSize({ width: 390, height: 480 })
  await expect(page.getByRole('button', { name: 'Comment', exact: true })).toBeInViewport({ ratio: 1 })
})
