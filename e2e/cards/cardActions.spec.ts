/*
 * Drives cards through the board in real browsers: across workspaces, in a filtered batch, and
 * between columns by keyboard. Before each test Ada is signed in on the spring-launch board, so
 * "page" is the one who acts. Pages from openAs belong to Ben and are not reloaded, so what they
 * show has to reach them live. The helpers find a card by its title, and the tests depend on the
 * titles of the seeded board.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../fixture'

test.beforeEach(({ signInAs }) => signInAs('ada', '/p/spring-launch'))

/**
 * The text matches as a substring and in either case, so a title must not be part of another
 * card's text where exactly one is counted.
 */
const tile = (page: Page, title: string) => page.locator('.card-tile', { hasText: title })
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

async function openMoveDialog(page: Page, title: string, workspace: string): Promise<void> {
  await tile(page, title).click({ button: 'right' })
  await button(page, 'Move').click()
  await page.getByRole('treeitem', { name: workspace }).click()
}

/**
 * The same word is pressed twice, on the form and on the question that follows. Waiting for the
 * dialog to go keeps the next right-click from landing under it.
 */
async function send(page: Page, name: 'Move' | 'Copy'): Promise<void> {
  await page.locator('.card-move').getByRole('button', { name, exact: true }).click()
  await page.getByRole('alertdialog').getByRole('button', { name }).click()
  await expect(page.getByRole('dialog')).toBeHidden()
}

test('cards are moved, copied and linked to another workspace while colleagues watch both', async ({
  page,
  openAs,
}) => {
  // Three browsers are open.
  test.slow()
  const [moved, copied, linked] = ['Lend lamps to libraries?', 'Repair evenings', 'Order 400 sample boxes']
  const here = await openAs('ben', '/p/spring-launch')
  const there = await openAs('ben', '/p/support-desk')
  // Both watchers must have drawn their boards first: a count of zero would also hold on a board
  // that is still empty.
  await expect(tile(here, moved)).toBeVisible()
  await expect(there.locator('.card-tile').first()).toBeVisible()

  await openMoveDialog(page, moved, 'Support desk')
  await send(page, 'Move')
  await expect(tile(there, moved)).toBeVisible()
  for (const left of [page, here]) await expect(tile(left, moved)).toHaveCount(0)

  await openMoveDialog(page, copied, 'Support desk')
  await page.getByLabel('Keep a copy in this board').check()
  await send(page, 'Copy')
  for (const each of [page, here, there]) await expect(tile(each, copied)).toHaveCount(1)

  await page.goto('/#/p/support-desk')
  await expect(tile(page, moved)).toBeVisible()
  await button(page, 'Add card').first().click()
  await button(page, '...or create a card link').click()
  await page.getByPlaceholder('Search...').fill(linked)
  await page.keyboard.press('Enter')
  // Create acts on the selected entry, so the search must have selected the wanted card before it
  // is pressed.
  await expect(page.getByRole('treeitem', { selected: true })).toContainText(linked)
  await button(page, 'Create').click()
  await expect(tile(there, linked)).toBeVisible()

  await tile(page, linked).locator('.title').click()
  await button(page, 'Link settings').click()
  await page.getByRole('dialog', { name: 'Link settings' }).getByRole('button', { name: 'Delete' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click()
  await expect(tile(there, linked)).toHaveCount(0)
  await expect(tile(here, linked)).toBeVisible()
})

test('a batch takes the cards that the filter shows, and no others', async ({ page, openAs }) => {
  const colleague = await openAs('ben', '/p/spring-launch')
  const titles = (of: Page) => of.locator('.card-tile .title').allTextContents()
  // titles() reads once and does not wait, so this board has to be loaded, and below the filter
  // has to have taken effect, before it is called.
  await expect(tile(colleague, 'Repair evenings')).toBeVisible()
  await page.getByRole('searchbox', { name: 'Filter' }).fill('photo')
  await expect(tile(page, 'Repair evenings')).toHaveCount(0)
  const matching = await titles(page)
  const others = (await titles(colleague)).filter((title) => !matching.includes(title))
  // With no match the loop over the colleague's board would check nothing, and one card would be
  // no batch.
  expect(matching.length).toBeGreaterThan(1)

  await page.getByRole('button', { name: /^Batch/ }).click()
  await button(page, 'Archive all cards').click()
  await expect(page.locator('.card-tile')).toHaveCount(0)
  await expect(page.getByText('Batch operation in progress')).toBeHidden()
  for (const title of matching) await expect(tile(colleague, title)).toHaveCount(0)
  expect(await titles(colleague)).toEqual(expect.arrayContaining(others))
})

test('by keyboard, a card that is moved by the name of a column stays in sight, also in lanes', async ({
  page,
}) => {
  async function move(title: string): Promise<void> {
    const card = tile(page, title)
    await card.focus()
    await page.keyboard.press('Shift+F10')
    await button(page, 'Set context').press('Enter')
    await button(page, 'Set column').press('Enter')
    await expect(page.getByPlaceholder('Filter or Add new column')).toBeFocused()
    await page.keyboard.type('Done\n')
    // The locator is the same card looked up inside the column, so this proves both the new place
    // and that the focus went along.
    await expect(page.locator('.board [aria-label^="Done"]').locator(card)).toBeFocused()
    await expect(card).toBeInViewport()
  }
  await move('Repair evenings')
  await page.getByText('By team', { exact: true }).click()
  // The second move has to begin in the lanes, not on the board that they replace.
  await page.locator('.swimlane-cell').first().waitFor()
  await move('A lamp that dims')
})
