/*
 * Opens cards from their tiles or by their address and checks what surrounds them: heading, page
 * title, history, docking, links, sub-boards and tabs. Each test begins signed in as ada. What
 * others do meanwhile is sent straight to the server through `askAs`, or done on a colleague's
 * page, and the open page has to react by itself. Most checks wait for a state, and several exist
 * just to give the following one a meaning, so their order matters.
 */
import type { Page } from '@playwright/test'
import type { Project } from '../../src/services/records'
import { expect, test } from '../fixture'

test.beforeEach(({ signInAs }) => signInAs('ada'))

/**
 * Part of a title is enough: "Repair evenings" finds "Repair evenings in the shops".
 */
const tile = (page: Page, title: string) => page.locator('.card-tile .title', { hasText: title }).first()
const openCard = (page: Page) => page.locator('.card-view')
/**
 * Compares the whole heading, unlike `tile`, and waits for it, so it also marks the end of a
 * change from one card to another.
 */
const shows = (page: Page, title: string) =>
  expect(openCard(page).getByRole('heading', { level: 1 })).toHaveText(title)

/**
 * Returns once the card is visible, so that keys pressed next reach it and not the board.
 */
async function open(page: Page, board: string, title: string): Promise<void> {
  await page.goto(`/#/p/${board}`)
  await tile(page, title).click()
  await expect(openCard(page)).toBeVisible()
}

test('a card is renamed, leads to its neighbours, has an address and closes with Back', async ({
  page,
  openAs,
}) => {
  await open(page, 'spring-launch', 'Photograph the three colours')
  // Refuses one PUT; the second attempt to save the same title goes through.
  const refusal = { path: '/cards/', method: 'PUT', times: 1, status: 403, error: 'Not now' }
  await page.request.post('/test/rules', { data: refusal })
  await openCard(page).getByRole('button', { name: 'Photograph the three colours' }).click()
  await page.keyboard.type('Photograph all colours')
  // While the title is being edited this key must not lead to the next card. Enter then still
  // saves this title and meets the refusal.
  await page.keyboard.press('PageDown')
  await page.keyboard.press('Enter')
  await page.getByRole('alertdialog', { name: 'Not now' }).getByRole('button').click()
  // View brings the editor back with the refused title in it, so Enter alone sends it again.
  await openCard(page).getByText('You have unsaved changes').getByRole('button', { name: 'View' }).click()
  await page.keyboard.press('Enter')
  await shows(page, 'Photograph all colours')
  // The same key as before, but with the editor closed it goes on to the neighbour.
  await page.keyboard.press('PageDown')
  await shows(page, 'Order 400 sample boxes')
  await expect(page).toHaveTitle(/^\(3\) #13 Order 400 sample boxes/)
  // Each card has its own entry in the history: one step back leads to the previous card, the next
  // one to the board.
  await page.goBack()
  await shows(page, 'Photograph all colours')
  const address = page.url()
  await page.goBack()
  await expect(openCard(page)).toHaveCount(0)
  await expect(page).toHaveTitle(/^\(3\) Spring launch/)

  // The hash runs from the first # to the end: of "/#/p/spring-launch#13" it is
  // "#/p/spring-launch#13", and without its first character it is a path that `openAs` takes.
  const colleague = await openAs('ben', new URL(address).hash.slice(1))
  await shows(colleague, 'Photograph all colours')
  await colleague.keyboard.press('Escape')
  await expect(tile(colleague, 'Photograph all colours')).toBeVisible()
})

test('a card stays beside the board while others are opened, until it goes back to its window', async ({
  page,
}) => {
  await open(page, 'spring-launch', 'Lend lamps to libraries?')
  await page.getByRole('button', { name: 'Dock to the right' }).click()
  // A docked card is no dialog any more, which is how the tests tell the two forms apart.
  await expect(page.getByRole('dialog')).toBeHidden()
  await page.setViewportSize({ width: 1024, height: 768 })
  // Has to come before the click, which would scroll the tile into view by itself. A ratio of 1
  // asks for the whole tile, even in this narrower window.
  await expect(tile(page, 'Repair evenings')).toBeInViewport({ ratio: 1 })
  await tile(page, 'Repair evenings').click()
  await shows(page, 'Repair evenings in the shops')
  await page.getByRole('button', { name: 'Open in a modal window' }).click()
  await expect(page.getByRole('dialog', { name: 'Repair evenings in the shops' })).toBeVisible()
  // The card has moved into the window and hasn't stayed docked as well.
  await expect(openCard(page)).toHaveCount(1)

  await page.getByRole('button', { name: 'Dock to the right' }).click()
  await expect(page.getByRole('dialog')).toBeHidden()
  const name = 'Lend lamps to libraries?'
  // Opened by keyboard, so that there is a tile for the focus to return to when Escape closes the
  // pane.
  await page.getByRole('article', { name }).press('Enter')
  const pane = page.getByRole('complementary', { name })
  await expect(pane).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(pane).toBeHidden()
  await expect(page.getByRole('article', { name })).toBeFocused()
})

test('a card that the address names leads to others, each with its own address', async ({
  page,
  request,
}) => {
  await page.goto('/#/p/spring-launch#4')
  await expect(tile(page, 'Repair evenings')).toBeVisible()
  await openCard(page).getByText('Product page for the Halo lamp').click()
  // The anchor matters: without it, #13 or #14 would pass too.
  await expect(page).toHaveURL(/#1$/)
  // The first one fades.
  await expect(openCard(page)).toHaveCount(1)

  await openCard(page).getByText('Sub-cards').click()
  await openCard(page).getByRole('button', { name: 'Add sub-card...' }).click()
  // Holds back the answer to the new card, so that its tile is clicked while the server is still
  // busy with it.
  await request.post('/test/rules', { data: { path: '/cards', method: 'POST', delay: 1500 } })
  await page.keyboard.type('Brand new')
  await page.keyboard.press('Enter')
  await openCard(page)
    .getByRole('article', { name: 'Brand new' })
    .click({ position: { x: 300, y: 10 } })
  await shows(page, 'Brand new')
  // The number comes from the server, so this waits for the delayed answer. The heading is checked
  // before and after, since the card must stay open when its address changes.
  await expect(page).toHaveURL(/#\d{2}$/)
  await shows(page, 'Brand new')
  await page.goto('/#/dashboard')
  // Neither a card nor a board is left in the title; a number in brackets may precede it.
  await expect(page).toHaveTitle(/^(\(\d\) )?Morvane$/)
})

test('a card that the address names can be docked, and its board comes beside it', async ({ page }) => {
  await page.goto('/#/p/spring-launch#13')
  await page.getByRole('button', { name: 'Dock to the right' }).click()
  await expect(tile(page, 'Repair evenings')).toBeVisible()
  await expect(page.getByRole('dialog')).toBeHidden()
  await shows(page, 'Order 400 sample boxes')
  await expect(page).toHaveURL(/#13$/)
  await expect(page).toHaveTitle(/#13 Order 400 sample boxes/)

  // On paper it stands alone.
  await expect(page.getByText('What happened')).toBeVisible()
  // Applies the styles for paper without printing. The text was seen on the screen just before, so
  // its absence now is due to them.
  await page.emulateMedia({ media: 'print' })
  await expect(page.getByText('What happened')).toBeHidden()
  await shows(page, 'Order 400 sample boxes')
  await page.emulateMedia({ media: 'screen' })
  await openCard(page).getByRole('button', { name: 'Close', exact: true }).click()
  await expect(page).toHaveTitle(/Spring launch/)
})

test('a card that is not what it was says so, and what can be done', async ({ page, askAs }) => {
  await open(page, 'brand-refresh', 'Product page')
  await expect(openCard(page)).toContainText('The card below is the target of your link')
  await open(page, 'odds-and-ends', 'Offer from Harbour Press')
  await expect(openCard(page)).toContainText('You are not allowed to access the target of the link')

  await page.keyboard.press('Escape')
  await expect(openCard(page)).toBeHidden()
  // Or the board would be printed as an empty page.
  await expect(page.locator('body')).not.toHaveClass(/is-card-view-open/)
  await tile(page, 'Leaflet for the trade fair').click()
  await expect(openCard(page)).toContainText('The link target has been deleted')
  await page.getByRole('button', { name: 'Link settings' }).click()
  await page.getByRole('button', { name: 'Delete', exact: true }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click()
  await expect(tile(page, 'Leaflet for the trade fair')).toBeHidden()
  await expect(page.getByRole('alertdialog')).toBeHidden()

  await page.goto('/#/p/spring-launch')
  // Serves as the new parent when a card is moved to the other board below.
  const { top_level_card_id } = await askAs<Project>('ben', 'GET /projects/support-desk')
  for (const [title, method, path, reason] of [
    ['Lend lamps to libraries?', 'DELETE', '', 'This card has been deleted'],
    ['Launch day', 'POST', '/relocate', 'This card has been moved to another workspace'],
    ['Repair evenings in the shops', 'POST', '/archive', 'This card has been archived'],
  ] as const) {
    await tile(page, title).click()
    await shows(page, title)
    // What follows the last #: "/#/p/spring-launch#13" splits into three parts and gives "13".
    const ref = page.url().split('#').at(-1)
    // The address holds the card's number within its project, while the requests that change a
    // card want its id.
    const { id } = await askAs<{ id: number }>('ben', `GET /projects/1/cards/${ref}`)
    // Done by ben while ada has the card open, so the message and the closing have to come without
    // any action on her page.
    await askAs('ben', `${method} /cards/${id}${path}`, { parent_id: top_level_card_id })
    await expect(page.getByRole('alertdialog')).toContainText(reason)
    await expect(openCard(page)).toHaveCount(0)
    // Puts the message away, or it would lie over the tile that the next round clicks.
    await page.keyboard.press('Escape')
  }

  // Of the three cards this is the archived one, which can still be opened by its address and
  // restored.
  await page.goto('/#/p/spring-launch#9')
  await expect(openCard(page)).toContainText('This card is archived')
  await page.getByRole('button', { name: 'Restore' }).click()
  await expect(tile(page, 'Repair evenings')).toBeVisible()
})

test('a card that becomes a board is listed and takes cards until somebody archives it', async ({
  page,
  askAs,
}) => {
  await page.goto('/#/p/spring-launch#14')
  await openCard(page).getByText('Sub-cards').click()
  await openCard(page).getByRole('button', { name: 'Create sub-board' }).click()
  const listed = page.getByRole('link', { name: 'Write to the twelve magazines' })
  const adding = page.getByRole('button', { name: 'Add card' })
  // Both are seen first; otherwise the counts of zero at the end would pass on a page that never
  // showed them.
  await expect(listed).toBeVisible()
  await expect(adding.first()).toBeVisible()

  const { id } = await askAs<{ id: number }>('ben', 'GET /projects/1/cards/14')
  await askAs('ben', `POST /cards/${id}/archive`, {})
  await expect(listed).toHaveCount(0)
  await expect(adding).toHaveCount(0)
})

test('tabs are arranged for everybody', async ({ page }) => {
  // Strips without tabs are left out, so the count is that of the sections in use: two after Terms
  // has moved.
  const tabs = page.locator('.panel-strip:not(.is-empty)')
  await page.goto('/#/p/spring-launch')
  await page.getByRole('navigation').getByText('Suppliers').click()
  await tile(page, 'Glasbläserei Lang').click()
  await tabs.getByRole('button', { name: 'Terms', exact: true }).click()
  await page.getByRole('button', { name: 'Options of Terms' }).click()
  await page.getByText('Move to section under this one').click()
  await expect(tabs).toHaveCount(2)
  await tabs.getByRole('button', { name: 'Numbers', exact: true }).dblclick()
  await page.keyboard.type('Figures')
  await page.keyboard.press('Enter')
  await page.reload()
  // One entry for each section, from top to bottom. After the reload they come from what was
  // stored, with "Numbers" now called "Figures".
  await expect(tabs).toHaveText([/Contact\s*Figures/, /Terms/])
  await expect(openCard(page)).toContainText('Tags')
})
