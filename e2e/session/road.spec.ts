/*
 * Plays longer stretches of work on one board and checks the order of its cards after each. In the
 * first test Ada works at a desk and Ben on a phone, and what one does has to reach the other,
 * even after a time offline. In the second the server is slow and refuses a new card and a new
 * title once, and the typed words must return. Helpers for opening, adding, dragging and renaming
 * carry both tests, and the first also runs the barriers check on many of its screens.
 */
import type { Page } from '@playwright/test'
import { barriers } from '../barriers'
import { expect, phone, test } from '../fixture'

test.use({ isFetchingAhead: true })

const column = (page: Page, name: string) => page.getByRole('region', { name, exact: true })
const titles = (page: Page, of: string) => column(page, of).locator('.card-tile .title')
const card = (page: Page, title: string) => page.getByRole('article', { name: title, exact: true })

async function openBoard(page: Page): Promise<Page> {
  await page.getByRole('main').getByRole('link', { name: 'Spring launch' }).first().click()
  // Asks just for the card to be in the document, not to be visible, and serves the desk and the
  // phone alike.
  await expect(card(page, 'Lend lamps to libraries?')).toBeAttached()
  return page
}

/**
 * Enter saves a card and leaves the field open for the next name, so one click on "Add card" is
 * enough for several. Escape closes the field at the end.
 */
async function addCards(page: Page, to: string, ...names: string[]): Promise<void> {
  await column(page, to).getByRole('button', { name: 'Add card' }).click()
  for (const name of names) {
    await page.keyboard.type(name)
    await page.keyboard.press('Enter')
  }
  await page.keyboard.press('Escape')
}

/** Drops a card just above another one. */
async function drag(page: Page, title: string, above: string): Promise<void> {
  // It has its number, and can be moved, once it is saved.
  await expect(card(page, title)).toContainText('#')
  await card(page, title).hover({ position: { x: 40, y: 10 } })
  // Measured after the hover, because hovering may scroll the board and make an earlier position
  // wrong.
  const { x, y } = (await card(page, above).boundingBox())!
  await page.mouse.down()
  // Goes in small steps to 14 pixels below the top edge of the target, then up to 4. With a top
  // edge at 200, the pointer passes 214 and is released at 204, in the uppermost part of the card.
  await page.mouse.move(x + 40, y + 14, { steps: 5 })
  await page.mouse.move(x + 40, y + 4)
  await page.mouse.up()
}

/** Leaves the card open. */
async function rename(page: Page, from: string, to: string): Promise<void> {
  await card(page, from).click()
  // The title in the dialog is a button with the title as its name until it is clicked. Then it
  // can be edited, and selecting everything makes the typed name replace the old one.
  await page.getByRole('dialog').getByRole('button', { name: from, exact: true }).click()
  await page.keyboard.press('ControlOrMeta+A')
  await page.keyboard.type(to)
  await page.keyboard.press('Enter')
}

async function signOut(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name }).click()
  // Checked while the menu is open, since the next click closes it.
  expect(await barriers(page)).toEqual([])
  await page.getByRole('button', { name: 'Logout' }).click()
  await expect(page.getByRole('button', { name: 'Login' })).toBeVisible()
}

test('two people work on one board, at a desk and on a phone, with and without a connection', async ({
  signInAs,
  openAs,
}) => {
  const ada = await openBoard(await signInAs('ada'))
  const ben = await openBoard(await openAs('ben', '/dashboard', phone))
  for (const page of [ada, ben]) expect(await barriers(page)).toEqual([])

  await column(ben, 'Ideas').getByRole('button', { name: 'Add card' }).tap()
  // Stops in the middle of a word. Ben's field stays open while Ada's cards arrive, and "ght"
  // further down completes the word only if neither focus nor text was lost.
  await ben.keyboard.type('Half a thou')
  await addCards(ada, 'Ideas', 'Oil', 'Wicks', 'Matches', 'Glass', 'Brass')
  // Ada's cards stand as Oil, Wicks, Matches, Glass, Brass. The drag makes that Oil, Brass, Wicks,
  // Matches, Glass, and the rename changes Matches in its place.
  await drag(ada, 'Brass', 'Wicks')
  await rename(ada, 'Matches', 'Long matches')
  expect(await barriers(ada)).toEqual([])
  await ada.keyboard.press('Escape')
  const ideas = [/^A lamp/, /^Lend/, /^Repair/, 'Oil', 'Brass', 'Wicks', 'Long matches', 'Glass']
  await expect(titles(ben, 'Ideas')).toHaveText(ideas)
  await ben.keyboard.type('ght')
  await ben.keyboard.press('Enter')
  await ben.keyboard.press('Escape')
  await expect(card(ada, 'Half a thought')).toBeVisible()

  for (const page of [ada, ben]) {
    // On the phone the filter lies behind the board menu, which has to be opened before and closed
    // after.
    if (page === ben) await page.getByRole('button', { name: 'Board menu' }).tap()
    await page.getByPlaceholder('Filter').fill('matches')
    await page.keyboard.press('Enter')
    await expect(titles(page, 'Ideas')).toHaveText(['Long matches'])
    expect(await barriers(page)).toEqual([])
    await page.getByRole('button', { name: 'Clear' }).click()
    if (page === ben) await page.keyboard.press('Escape')
    await expect(card(page, 'Half a thought')).toBeVisible()
  }

  await ada.context().setOffline(true)
  await ada.getByText('You are offline').waitFor()
  await addCards(ada, 'Ideas', 'Written at sea')
  // Happens while Ada is cut off, so she can learn of it only once she is connected again.
  await rename(ben, 'Oil', 'Lamp oil')
  for (const page of [ada, ben]) expect(await barriers(page)).toEqual([])
  await ben.getByRole('button', { name: 'Back' }).tap()

  await ada.context().setOffline(false)
  await expect(card(ada, 'Lamp oil')).toBeVisible()
  // What still waits is sent before she is gone.
  await signOut(ada, 'Ada Moreau')
  // Index 3 is "Oil", behind the three cards that the board had before.
  ideas.splice(3, 1, 'Lamp oil')
  // "Half a thought" comes first, because it was saved while Ada was still online. "Written at
  // sea" reached the server after her return.
  await expect(titles(ben, 'Ideas')).toHaveText([...ideas, 'Half a thought', 'Written at sea'])
  await ben.getByRole('button', { name: 'Menu', exact: true }).tap()
  await signOut(ben, 'Ben Okafor')
  expect(await barriers(ben)).toEqual([])
})

test('a slow server that refuses says why, and what was typed comes back', async ({ signInAs, request }) => {
  const page = await openBoard(await signInAs('ada'))
  // Shared by the first two rules. Each refuses one request, so a second try at the same thing
  // goes through.
  const refuse = { times: 1, delay: 500, status: 403, error: 'Closed for lunch' }
  await request.post('/test/rules', {
    data: [
      { path: '/api/1.0/cards', method: 'POST', ...refuse },
      { path: '/api/1.0/cards', method: 'PUT', ...refuse },
      { path: '/api/1.0/', delay: 500 },
    ],
  })
  const readRefusal = async () => {
    await expect(page.getByRole('alertdialog')).toContainText('Closed for lunch')
    await page.getByRole('button', { name: 'OK' }).click()
  }

  await column(page, 'Ideas').getByRole('button', { name: 'Add card' }).click()
  // However slowly the keys arrive, the refusal comes after the last one.
  let typed = () => {}
  // The function given to a promise runs at once, so typed already is the resolver when it is
  // called below.
  const typing = new Promise<void>((resolve) => (typed = resolve))
  // Holds back requests that end in /children until the second name has been typed.
  await page.route(/\/children$/, (route) => typing.then(() => route.continue()))
  await page.keyboard.type('Oil')
  await page.keyboard.press('Enter')
  await page.keyboard.type('Wicks')
  typed()
  await readRefusal()
  // The refused "Oil" is put back in front of "Wicks", which was being typed meanwhile. Neither
  // replaces the other.
  await expect(column(page, 'Ideas').getByRole('textbox')).toHaveValue('Oil\nWicks')
  // One click turns the two lines into two cards.
  await column(page, 'Ideas').getByRole('button', { name: 'Add', exact: true }).click()
  await page.keyboard.press('Escape')
  await expect(titles(page, 'Ideas')).toHaveText([/^A lamp/, /^Lend/, /^Repair/, 'Oil', 'Wicks'])

  await rename(page, 'Oil', 'Lamp oil')
  await readRefusal()
  // After the refusal the card shows its old title again, but opening the editor brings back the
  // words that were refused.
  await page.getByRole('dialog').getByRole('button', { name: 'Oil', exact: true }).click()
  await expect(page.getByRole('dialog').getByRole('textbox', { name: 'Title' })).toHaveValue('Lamp oil')
  // Both waits begin before the keys and the drag that cause the requests. Awaited before the
  // reload, they keep it from cutting off a change that is still on its way.
  const saved = Promise.all([
    page.waitForResponse((answer) => answer.request().method() === 'PUT' && answer.url().includes('/cards/')),
    page.waitForResponse(/relocate/),
  ])
  await page.keyboard.press('Enter')
  await page.keyboard.press('Escape')
  await drag(page, 'Wicks', 'Lend lamps to libraries?')
  await saved
  await page.reload()
  // After the reload the order comes from the server: Wicks was dropped above "Lend", and "Lamp
  // oil" kept its place at the end.
  await expect(titles(page, 'Ideas')).toHaveText([/^A lamp/, 'Wicks', /^Lend/, /^Repair/, 'Lamp oil'])
})
