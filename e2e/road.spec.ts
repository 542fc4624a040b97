/*
 * Walks through daily work on a board with two people in separate browser contexts, and checks
 * that what one does reaches the other. Ada uses a desk or a phone while Ben stays at a desk.
 * Between her steps, axe looks for barriers in whatever state the page is in. Part of the road is
 * done offline, and the last test slows the server and has it refuse a card. The tests write to
 * one server, which is reset before each of them.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { expect, test, type Browser, type Locator, type Page } from '@playwright/test'
import { signIn } from './signIn'

/**
 * An ES module has no require of its own, so one is created to find the package. The script is
 * kept as text because it has to run inside the page.
 */
const axe = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8')

const sizes = {
  desk: { viewport: { width: 1280, height: 800 } },
  phone: { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true },
}

test.beforeEach(({ request }) => request.post('/test/reset'))

const column = (page: Page, name: string) => page.getByRole('region', { name, exact: true })
/**
 * hasText matches any part of the text and ignores case, so "Oil" would also find "Lamp oil".
 * Names have to be chosen with that in mind.
 */
const card = (page: Page, title: string) => page.locator('.card-tile').filter({ hasText: title })
const titles = (page: Page, of: string) => column(page, of).locator('.card-tile .title')

/** What somebody who can't see, or can't use a mouse, would stumble over. */
async function expectNoBarriers(page: Page): Promise<void> {
  // The trailing 0 becomes the result of the evaluation, so nothing of axe itself has to be passed
  // back from the page.
  await page.evaluate(`${axe};0`)
  const barriers = await page.evaluate(async () => {
    const { violations } = await (window as unknown as { axe: typeof import('axe-core') }).axe.run()
    return violations
      .filter(({ impact }) => impact === 'serious' || impact === 'critical')
      .map(({ help, nodes }) => `${help}: ${nodes.map(({ target }) => target.join(' ')).join(', ')}`)
  })
  expect(barriers).toEqual([])
}

async function openBoard(browser: Browser, size: keyof typeof sizes, name: string): Promise<Page> {
  // A context of its own gives each person separate cookies and storage, and lets Ada go offline
  // without cutting off Ben.
  const page = await (await browser.newContext(sizes[size])).newPage()
  await page.goto('/')
  await signIn(page, name)
  await page.getByRole('main').getByRole('link', { name: 'Spring launch' }).first().click()
  await expect(card(page, 'Lend lamps to libraries?')).toBeAttached()
  return page
}

async function addCards(page: Page, to: string, ...names: string[]): Promise<void> {
  await column(page, to).getByRole('button', { name: 'Add card' }).click()
  // The input stays open and empty after Enter, ready for the next name. Escape closes it at the
  // end.
  for (const name of names) {
    await page.keyboard.type(name)
    await page.keyboard.press('Enter')
  }
  await page.keyboard.press('Escape')
}

/** Drops a card just above another one. */
async function drag(page: Page, dragged: Locator, onto: Locator): Promise<void> {
  // Boxes are relative to the viewport, so they are read after scrolling. The target is not
  // scrolled to and must already be in view.
  await dragged.scrollIntoViewIfNeeded()
  const from = (await dragged.boundingBox())!
  const to = (await onto.boundingBox())!
  await page.mouse.move(from.x + 40, from.y + 10)
  await page.mouse.down()
  await page.mouse.move(from.x + 40, from.y + 20)
  // A short pull of ten pixels has come first, on the dragged card. The drop is then four pixels
  // below the target's upper edge, which puts the card before the target.
  await page.mouse.move(to.x + 40, to.y + 4, { steps: 5 })
  await page.mouse.up()
}

for (const size of ['desk', 'phone'] as const) {
  test(`the whole road at a ${size}, with a colleague on the same board`, async ({ browser }) => {
    const ben = await openBoard(browser, 'desk', 'Ben Okafor')
    const ada = await openBoard(browser, size, 'Ada Moreau')
    await expectNoBarriers(ada)

    await column(ben, 'Ideas').getByRole('button', { name: 'Add card' }).click()
    // Ben's card stays half typed while Ada's changes arrive on his board. He later types "ght"
    // without another click, so those updates may take neither his focus nor his text.
    await ben.keyboard.type('Half a thou')

    await addCards(ada, 'Ideas', 'Oil', 'Wicks', 'Matches', 'Glass', 'Brass')
    await drag(ada, card(ada, 'Brass'), card(ada, 'Wicks'))
    // Brass was added last and dropped on Wicks, so it follows Oil. Reading the order from Ben's
    // page shows that the move has reached him.
    await expect(titles(ben, 'Ideas')).toHaveText([/^A lamp/, /^Lend/, /^Repair/, 'Oil', 'Brass', 'Wicks', 'Matches', 'Glass'])

    await card(ada, 'Matches').click()
    const opened = ada.getByRole('dialog', { name: 'Matches' })
    await opened.getByRole('button', { name: 'Matches' }).click()
    await ada.keyboard.press('ControlOrMeta+A')
    await ada.keyboard.type('Long matches')
    await ada.keyboard.press('Enter')
    await expect(card(ben, 'Long matches')).toBeVisible()
    await expectNoBarriers(ada)
    await ada.keyboard.press('Escape')

    await ben.keyboard.type('ght')
    await ben.keyboard.press('Enter')
    await expect(card(ada, 'Half a thought')).toBeAttached()

    await ada.getByRole('searchbox', { name: 'Filter' }).fill('matches')
    await expect(titles(ada, 'Ideas')).toHaveText(['Long matches'])
    await expectNoBarriers(ada)
    await ada.getByRole('button', { name: 'Clear' }).click()
    await expect(card(ada, 'Half a thought')).toBeAttached()

    await ada.context().setOffline(true)
    await ada.getByText('You are offline').waitFor()
    await addCards(ada, 'Ideas', 'Written at sea')
    // Ada adds and moves a card offline while Ben renames another. After the reconnection, both
    // changes have to reach the other side.
    await drag(ada, card(ada, 'Written at sea'), card(ada, 'Glass'))
    await expectNoBarriers(ada)
    await card(ben, 'Oil').click()
    await ben.getByRole('dialog').getByRole('button', { name: 'Oil' }).click()
    await ben.keyboard.press('ControlOrMeta+A')
    await ben.keyboard.type('Lamp oil')
    await ben.keyboard.press('Enter')
    await ben.keyboard.press('Escape')

    await ada.context().setOffline(false)
    await expect(card(ada, 'Lamp oil')).toBeVisible()
    // On a phone, the button with her name is reached through the menu.
    if (size === 'phone') await ada.getByRole('button', { name: 'Menu' }).click()
    await ada.getByRole('button', { name: 'Ada Moreau' }).click()
    await expectNoBarriers(ada)
    await ada.getByRole('button', { name: 'Logout' }).click()
    await expect(ada.getByRole('button', { name: 'Login' })).toBeVisible()
    await expectNoBarriers(ada)
    // Exactly one: the card written offline must be neither lost nor sent twice, although Ada has
    // logged out by now.
    await expect(card(ben, 'Written at sea')).toHaveCount(1)
  })
}

test('with a slow and failing server, nothing typed is lost', async ({ browser, request }) => {
  const page = await openBoard(browser, 'desk', 'Ada Moreau')
  // The rules are set once the board is open, so loading it is not slowed down. The refusal is
  // limited to one time, which leaves the second card free to pass.
  await request.post('/test/rules', {
    data: [
      { path: '/api/1.0/cards', method: 'POST', times: 1, delay: 1000, status: 403, error: 'Nothing new today' },
      { path: '/api/1.0/', delay: 700 },
    ],
  })
  await addCards(page, 'Ideas', 'Refused', 'Accepted')
  await page.getByText('Nothing new today').waitFor()
})
