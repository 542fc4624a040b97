/*
 * Checks that what is typed on a board reaches the server once and in order, whatever happens to
 * the connection, the tab, the token or the card itself. `beforeEach` signs in as Ada and opens
 * the board; a test then breaks something, types, mends it, and often ends in `expectSaved`, which
 * compares the pages with the server's own list. Tabs of one `context` share storage and
 * connection state, so closing a tab or opening another shows what was kept outside the page.
 * Direct server calls are made as Ben and do not depend on Ada's token.
 */
import type { BrowserContext, Page, Route } from '@playwright/test'
import type { Card } from '../../src/services/records.ts'
import { type AskAs, expect, test } from '../fixture'
import { signIn } from './signIn'

const board = '/#/p/spring-launch'
/** What waits is sent ten seconds after the connection is back. */
const afterReplay = { timeout: 60_000 }

/**
 * The match is exact because some tests shorten a title: "Lend lamps" would otherwise also find
 * "Lend lamps to libraries?", and a rename could pass before it had happened.
 */
const card = (page: Page, title: string) => page.getByRole('article', { name: title, exact: true })

/**
 * Waits for a known card, so that callers act on a loaded board, and hands the page back so that a
 * call can wrap `context.newPage()`.
 */
async function openBoard(page: Page): Promise<Page> {
  await page.goto(board)
  await expect(card(page, 'Lend lamps to libraries?')).toBeVisible()
  return page
}

const openCreator = (page: Page) =>
  page.getByRole('region', { name: 'Ideas', exact: true }).getByRole('button', { name: 'Add card' }).click()

/**
 * Sends keys to whatever has the focus, so the creator must take it when opened and keep it after
 * each Enter, ready for the next title. Escape closes it at the end. Nothing here waits for the
 * server: on return the cards may still be unsent.
 */
async function type(page: Page, ...titles: string[]): Promise<void> {
  await openCreator(page)
  for (const title of titles) {
    await page.keyboard.type(title)
    await page.keyboard.press('Enter')
  }
  await page.keyboard.press('Escape')
}

/**
 * Cuts off all tabs of the context, not just `page`. The wait for the notice matters because a
 * page may not have noticed yet when `setOffline` returns, and typing in that gap is a case of its
 * own, tested further down.
 */
async function goOffline(context: BrowserContext, page: Page): Promise<void> {
  await context.setOffline(true)
  await page.getByText('You are offline').waitFor()
}

/** Each page shows the cards once, with their numbers, and the server has them once, in this order. */
async function expectSaved(askAs: AskAs, pages: Page[], ...titles: string[]): Promise<void> {
  for (const page of pages) {
    // Given a list of one pattern, `toHaveText` demands exactly one matching element, so a card
    // shown twice fails like a missing one. The pattern waits for a number such as `#12`, which an
    // unsent card does not have yet.
    for (const title of titles) await expect(card(page, title)).toHaveText([/#\d/], afterReplay)
  }
  const cards = await askAs<{ id: number; title: string }[]>('ben', 'GET /projects/spring-launch/cards')
  // Relies on ids growing with each card made. Oil and Wicks with ids 41 and 42 give ['Oil',
  // 'Wicks']; the reverse order, or a second Oil, makes the comparison fail. Cards that were on
  // the board before are filtered out.
  const typed = cards.filter(({ title }) => titles.includes(title)).sort((a, b) => a.id - b.id)
  expect(typed.map(({ title }) => title)).toEqual(titles)
}

test.beforeEach(async ({ page }) => {
  await page.goto('/')
  await signIn(page, 'Ada Moreau')
  await openBoard(page)
})

test('a card outlives its tab, and a token that ran out', async ({ page, context, request, askAs }) => {
  await goOffline(context, page)
  // A busy tab has no time for a second step.
  const device = await context.newCDPSession(page)
  // At a tenth of the speed, a save put off until after the card is drawn would probably be lost,
  // as the tab closes as soon as the card is visible.
  await device.send('Emulation.setCPUThrottlingRate', { rate: 10 })
  await type(page, 'Oil')
  await expect(card(page, 'Oil')).toBeVisible()
  await page.close()
  await context.setOffline(false)

  const next = await openBoard(await context.newPage())
  const column = next.getByRole('region', { name: 'Ideas', exact: true })
  // `nth` counts from zero, so Oil has to be the fourth card of the column, in a tab that never
  // saw it typed.
  await expect(column.getByRole('article').nth(3)).toHaveAccessibleName('Oil')
  await next.close()

  // With ten seconds to go before a resend, the card can still be waiting when the token is
  // deleted. It then has to survive the new sign-in as well.
  await request.delete('/test/token', { data: { user: 'ada' } })
  const last = await context.newPage()
  await last.goto('/')
  await signIn(last, 'Ada Moreau')
  await expectSaved(askAs, [await openBoard(last)], 'Oil')
})

test('a token that runs out at work leaves a guest, whose cards wait for the same person only', async ({
  page,
  request,
  askAs,
}) => {
  const banner = page.getByRole('status').filter({ hasText: 'Your session has expired' })
  async function lapseAndSignIn(titles: string[], name: string): Promise<void> {
    // What the page reads by itself would tell of the lapse before anything is typed.
    let goOn!: () => void
    // The promise runs its callback at once, so `goOn` is set before anything can call it. The `!`
    // in its declaration tells the compiler as much.
    const isTyped = new Promise<void>((resolve) => (goOn = resolve))
    const hold = async (route: Route) => {
      // Holds only the reads. The POST of a typed card passes straight through and is the first to
      // meet the missing token.
      if (route.request().method() === 'GET') await isTyped
      await route.continue()
    }
    await page.route('**/api/1.0/**', hold)
    await request.delete('/test/token', { data: { user: 'ada' } })
    await type(page, ...titles)
    goOn()
    await expect(banner).toBeVisible()
    // Passing the same function removes this handler alone, so the next call can install its own.
    await page.unroute('**/api/1.0/**', hold)
    await expect(page.getByRole('button', { name: 'Ada Moreau', exact: true })).toBeHidden()
    // Starts listening before the click and is awaited after it. Awaiting it here would hang, as
    // the click that opens the popup would not be reached.
    const window = page.waitForEvent('popup')
    await banner.getByRole('button', { name: 'Login' }).click()
    await (await window).getByRole('button', { name }).click()
    await expect(banner).toBeHidden()
  }

  await lapseAndSignIn(['Oil', 'Wick'], 'Ada Moreau')
  await expectSaved(askAs, [page], 'Oil', 'Wick')

  // The same lapse, but Ben signs in instead of Ada, while Glass is still waiting as hers.
  await lapseAndSignIn(['Glass'], 'Ben Okafor')
  await expect(page.getByRole('button', { name: 'Ben Okafor', exact: true }).first()).toBeVisible()
  // Oil was saved in the first round. Seeing it shows that Ben's board has loaded, which gives the
  // absence of Glass below its meaning.
  await expect(card(page, 'Oil')).toBeVisible()
  await expect(card(page, 'Glass')).toBeHidden()
})

test('two tabs send each card once', async ({ page, context, askAs }) => {
  const second = await openBoard(await context.newPage())
  await goOffline(context, page)
  await type(page, 'Oil', 'Wicks')
  // Without a connection the second tab can only learn of this card on the device. Waiting for it
  // also fixes the order: Glass is typed after Wicks, as `expectSaved` demands.
  await expect(card(second, 'Wicks')).toBeVisible()
  await type(second, 'Glass')
  await context.setOffline(false)
  await expectSaved(askAs, [page, second], 'Oil', 'Wicks', 'Glass')
})

test('a waiting card that is open stays open, and gets its number and address', async ({ page, context }) => {
  const opened = page.getByRole('dialog')
  // The code of the card view has come before the tunnel.
  await card(page, 'Lend lamps to libraries?').click()
  await expect(opened).toContainText('Activity')
  await page.keyboard.press('Escape')
  await expect(opened).toBeHidden()

  await goOffline(context, page)
  await type(page, 'Oil')
  await card(page, 'Oil').click()
  await expect(opened).toContainText('not been synchronized')
  await context.setOffline(false)
  // Until it is sent, the card has no number. The open dialog must gain a link such as `#57`
  // without being closed, and the address must then end in the number too.
  await expect(opened.getByRole('link', { name: /^#\d+$/ })).toBeVisible(afterReplay)
  await expect(page).toHaveURL(/#\d+$/)
  await expect(page.getByRole('alertdialog')).toBeHidden()
})

test('a page that is still saving a card asks before it goes', async ({ page, request }) => {
  await card(page, 'Lend lamps to libraries?').click()
  // Delays a single PUT by two seconds, which leaves time to close the page while the save is
  // still under way.
  await request.post('/test/rules', { data: { path: '/cards/', method: 'PUT', delay: 2000, times: 1 } })
  await page.getByRole('heading', { name: 'Lend lamps' }).getByRole('button').click()
  await page.keyboard.type('Lend lamps')
  // Both waits are set up before Enter, since an event that fires before anybody listens is
  // missed.
  const saved = page.waitForResponse((answer) => answer.request().method() === 'PUT')
  const question = page.waitForEvent('dialog')
  await page.keyboard.press('Enter')
  // With `runBeforeUnload` the page may ask before it goes; a plain `close` skips the question.
  // Dismissing it means staying, so the page is still there for the last check.
  void page.close({ runBeforeUnload: true })
  await (await question).dismiss()
  await saved
  await expect(page.getByRole('heading', { name: 'Lend lamps', exact: true })).toBeVisible()
})

test('a sign-out asks before it gives up what another tab could not send', async ({ page, context }) => {
  const second = await openBoard(await context.newPage())
  // Set on the context, so neither tab can send a new card while other requests still work.
  await context.route('**/children', (route) => route.abort())
  await type(page, 'Oil')

  // The sign-out happens in the tab where nothing was typed, so the warning has to cover what the
  // other tab left waiting.
  await second.getByRole('button', { name: 'Ada Moreau' }).click()
  await second.getByRole('button', { name: 'Logout' }).click()
  const question = second.getByRole('alertdialog')
  await expect(question).toContainText('have not been synchronized')
  await question.getByRole('button', { name: 'Logout' }).click()
  // Looks at the first tab: signing out in one has to reach the other.
  await expect(page.getByRole('button', { name: 'Login' })).toBeVisible()
})

test('a card whose answer is lost is not made again', async ({ page, request, askAs }) => {
  // The page cannot tell whether Oil was made when its answer is lost. If it simply sent the card
  // again, the server could hold two, and `expectSaved` would compare ['Oil', 'Oil', 'Wicks'] with
  // two titles.
  await request.post('/test/rules', { data: { path: '/children', method: 'POST', times: 1, loseAnswer: 0 } })
  await type(page, 'Oil', 'Wicks')
  await expectSaved(askAs, [page], 'Oil', 'Wicks')
  await expect(page.getByRole('alertdialog')).toBeHidden()
})

test('a refused card, and the next title, outlive a tab that crashes', async ({
  page,
  context,
  request,
  askAs,
}) => {
  // The three seconds leave time to open the creator again and type half a title before the
  // refusal arrives. Only one POST is refused, so the next attempt can pass.
  const refusal = { path: '/children', method: 'POST', times: 1, status: 429, delay: 3000 }
  await request.post('/test/rules', { data: refusal })
  await type(page, 'Oil')
  await openCreator(page)
  // No Enter follows, so this stays a draft and must be kept apart from the waiting card.
  await page.keyboard.type('Half a ti')
  await expect(page.getByRole('alertdialog')).toBeVisible()
  // Nobody is asked.
  await page.close()

  const next = await openBoard(await context.newPage())
  await expectSaved(askAs, [next], 'Oil')
  const title = next.getByPlaceholder('Name your new card...')
  await openCreator(next)
  await expect(title).toHaveValue('Half a ti')

  // Other boards have the same columns.
  await next.getByRole('link', { name: 'Packaging' }).first().click()
  // Also makes sure that the other board is on screen before its creator is opened; the old one
  // would still show Oil.
  await expect(card(next, 'Oil')).toBeHidden()
  await openCreator(next)
  await expect(title).toHaveValue('')
})

test('a waiting card that the server refuses can be deleted', async ({ page, context, request }) => {
  await goOffline(context, page)
  await type(page, 'Oil')
  // Set while still offline, so that the first attempt after the connection returns is already
  // refused.
  await request.post('/test/rules', { data: { path: '/children', method: 'POST', status: 403 } })
  await context.setOffline(false)
  const alert = page.getByRole('alertdialog')
  // The long timeout is for the message, which comes only once the waiting card has been sent.
  // Cancel must leave the card on the board.
  await alert.getByRole('button', { name: 'Cancel' }).click(afterReplay)
  await expect(card(page, 'Oil')).toBeVisible()

  await page.getByRole('button', { name: 'Synchronization needed' }).click()
  await page.getByText('Delete refused items').click()
  // A locator is looked up anew at each use, so `alert` now finds the question about deleting, not
  // the earlier refusal.
  await alert.getByRole('button', { name: 'Delete' }).click()
  await expect(card(page, 'Oil')).toBeHidden()
})

test('the keyboard stays in the sidebar when "Sync now" has sent the last card', async ({
  page,
  context,
  request,
  askAs,
}) => {
  await goOffline(context, page)
  await type(page, 'Oil')
  await request.post('/test/rules', { data: { path: '/children', method: 'POST', status: 403 } })
  await context.setOffline(false)
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click(afterReplay)
  // Lifts the refusal, so that "Sync now" can succeed and leave nothing waiting.
  await request.delete('/test/rules')

  const sync = page.getByRole('button', { name: 'Synchronization needed' })
  // `press` focuses the button and then sends the key, so the focus is in the sidebar from the
  // start, as for somebody without a mouse.
  await sync.press('Enter')
  await page.getByRole('button', { name: 'Sync now' }).press('Enter')
  await expectSaved(askAs, [page], 'Oil')
  await expect(sync).toBeHidden()
  // The focused controls may vanish once nothing is left to send. Something in the footer has to
  // hold the focus then, or it would fall back to the document and the user would lose their
  // place.
  await expect(page.locator('.nav-sidebar-footer :focus')).toBeVisible()
})

test('a card typed in the first second of a tunnel waits for its end', async ({ page, context, askAs }) => {
  // The device hasn't noticed yet.
  await context.route('**/api/1.0/**', (route) => route.abort())
  // Oil fails while the browser still counts as online, Wicks is typed after the cut. Both have to
  // end up waiting alike.
  await type(page, 'Oil')
  await context.setOffline(true)
  await type(page, 'Wicks')
  await page.getByText('You are offline').waitFor()
  // A request that found no server is not a refusal, so no message may come up for Oil.
  await expect(page.getByRole('alertdialog')).toBeHidden()

  const question = page.waitForEvent('dialog')
  await page.close({ runBeforeUnload: true })
  await (await question).dismiss()

  // The aborting route goes before the connection returns; otherwise the resend would fail again.
  await context.unroute('**/api/1.0/**')
  await context.setOffline(false)
  await expectSaved(askAs, [page], 'Oil', 'Wicks')
})

test('a board catches up after a gap too short to count as offline', async ({ page, request, askAs }) => {
  // Fetched once, before anything is renamed or deleted, so `idOf` goes on finding cards by their
  // first titles.
  const cards = await askAs<{ id: number; title: string }[]>('ben', 'GET /projects/spring-launch/cards')
  const idOf = (name: string) => cards.find(({ title }) => title === name)!.id
  const id = idOf('Lend lamps to libraries?')
  const rename = (title: string) => askAs('ben', `PUT /cards/${id}`, { title })
  // A change made before the page listens for news may not show up, so the rename is repeated
  // until it does. After that the live updates are known to work, and the gap below is a real
  // interruption.
  await expect(async () => {
    await rename('Lend lamps')
    await expect(card(page, 'Lend lamps')).toBeVisible({ timeout: 2000 })
  }).toPass()
  await card(page, 'Order 400 sample boxes').click()
  await page.getByText(/^Write a comment/).click()
  await page.keyboard.type('Half a thought')

  // Drops Ada's socket and refuses new ones, while ordinary requests still pass. The three changes
  // below are made in that gap, so the page has to find them out after it reconnects.
  await request.post('/test/sockets', { data: { drop: 'ada', refuse: true } })
  await rename('Lend wicks')
  await askAs('ben', `DELETE /cards/${idOf('Order 400 sample boxes')}`)
  // Takes the first column and keeps its title, which is needed to look for it once it is deleted.
  const [{ id: column, title }] = await askAs<{ id: number; title: string }[]>('ben', 'GET /cards/1/groups')
  await askAs('ben', `DELETE /cards/1/groups/${column}`)
  await request.post('/test/sockets', { data: { refuse: false } })
  await expect(card(page, 'Lend wicks')).toBeVisible(afterReplay)
  await expect(page.getByRole('region', { name: title, exact: true })).toHaveCount(0)
  // The open card was deleted during the gap, so the message has to give back the comment that was
  // never sent.
  await expect(page.getByRole('alertdialog')).toContainText('Half a thought')
})

for (const what of ['board', 'card'] as const) {
  test(`a ${what} whose room is joined late learns what happened before`, async ({ page, askAs }) => {
    const cards = await askAs<Card[]>('ben', 'GET /projects/spring-launch/cards')
    const { id, ref, parent_id, groups } = cards.find(({ title }) => title === 'Lend lamps to libraries?')!
    let letJoin!: () => void
    const mayJoin = new Promise<void>((resolve) => (letJoin = resolve))
    // Holds the socket requests until `letJoin` is called. The page can load its content
    // meanwhile, but gets no news.
    await page.route(/\/socket\.io\//, (route) => mayJoin.then(() => route.continue()))
    if (what === 'card') await page.goto(`/#/p/spring-launch#${ref}`)
    // Going to an address that differs only in its hash loads no new document. The reload starts
    // the page afresh, with the socket held from the beginning.
    await page.reload()
    const shown = page.locator(what === 'card' ? '.card-view' : '.kanban')
    await expect(shown).toContainText('Lend lamps to libraries?')

    // Both changes fall between the first load and the joining of the room. One is to the card,
    // the other to its column, and the page has to show both.
    await askAs('ben', `PUT /cards/${id}`, { title: 'Lend lanterns' })
    await askAs('ben', `PUT /cards/${parent_id}/groups/${groups[0].id}`, { title: 'Wishes' })
    letJoin()
    for (const news of ['Lend lanterns', 'Wishes']) await expect(shown).toContainText(news)
  })
}

for (const what of ['card', 'column'] as const) {
  test(`a name on its way to a ${what} that a colleague deletes is offered once`, async ({
    page,
    request,
    askAs,
  }) => {
    const cards = await askAs<Card[]>('ben', 'GET /projects/spring-launch/cards')
    const { id, parent_id, groups } = cards.find(({ title }) => title === 'Lend lamps to libraries?')!
    if (what === 'card') {
      await card(page, 'Lend lamps to libraries?').click()
      await page.getByRole('heading', { name: 'Lend lamps' }).getByRole('button').click()
    } else await page.getByRole('region', { name: 'Ideas' }).getByText('Ideas', { exact: true }).dblclick()
    await page.keyboard.type('Wishes')
    // One second of delay lets the colleague's deletion overtake the new name.
    await request.post('/test/rules', { data: { path: '/cards/', method: 'PUT', delay: 1000, times: 1 } })
    const sent = page.waitForRequest((request) => request.method() === 'PUT')
    await page.keyboard.press('Enter')
    // The deletion may only follow once the PUT has left the page; earlier, it would be a test of
    // a card or column already gone.
    await sent
    // For the card the path is like `/cards/41`, for the column like `/cards/1/groups/7`, where
    // the first number is the parent of the card.
    await askAs('ben', `DELETE /cards/${what === 'card' ? id : `${parent_id}/groups/${groups[0].id}`}`)

    const message = page.getByRole('alertdialog')
    await expect(message).toContainText('You had typed:')
    await expect(message).toContainText('Wishes')
    // What is typed on is no answer.
    await page.keyboard.type(' and\n')
    // The message must still be open after the line break typed above. Once closed, none may be
    // left, so a second offer of the same text fails the test.
    await message.getByRole('button', { name: 'Close' }).click()
    await expect(message).toHaveCount(0)
  })
}
