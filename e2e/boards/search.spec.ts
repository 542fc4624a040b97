/*
 * Runs searches through the page and checks what they find, how they are grouped and saved, and
 * how the browser's history brings them back. The first test is one long session: its steps share
 * a page, and the grouping after them works on the query that the last step has left in the box.
 * The second opens a view made through the API, and the third uses the quick search by keyboard
 * alone.
 */
import type { Page } from '@playwright/test'
import type { View } from '../../src/services/records'
import { expect, test } from '../fixture'

const box = (page: Page) => page.getByRole('textbox', { name: 'Search across workspaces...' })
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).click()
/**
 * `hasText` matches any part of the text and ignores case, so several tiles can fit. Acting on
 * more than one match throws, hence `.first()` where a title may show twice.
 */
const tile = (page: Page, title: string) => page.locator('.card-tile', { hasText: title })

async function searchFor(page: Page, query: string): Promise<void> {
  await box(page).fill(query)
  await box(page).press('Enter')
}

test('a search is grouped twice, saved, and found again by Back and reload', async ({
  page,
  signInAs,
  request,
}) => {
  await signInAs('ada', '/search?q=couriers')
  await expect(tile(page, 'Compare three couriers')).toBeVisible()

  await test.step('cards show their labels, though their workspace was never opened', async () => {
    await searchFor(page, 'certificate')
    await expect(tile(page, 'Safety certificate arrives')).toContainText('Risky')
  })

  await test.step('sub-cards open, though the search has not found them', async () => {
    await searchFor(page, '{state}=in_progress @{Chiara Conti}')
    await tile(page, 'Product page for the Halo lamp').first().locator('.js-toggle-children').click()
    await expect(tile(page, 'Translate into German and French').first()).toBeVisible()
  })

  await test.step('a slow answer does not replace a newer one', async () => {
    // The rule holds back the answer for Lisbon by 1.5 seconds, so that the one for `warranty`,
    // asked for later, arrives first.
    await request.post('/test/rules', { data: { path: 'filters=Lisbon', delay: 1500 } })
    // Has to be listened for before the search is sent; `finished()` below then waits for the
    // body, too.
    const slow = page.waitForResponse(/filters=Lisbon/)
    await searchFor(page, 'Lisbon')
    await searchFor(page, 'warranty')
    await expect(tile(page, 'Ask the legal team')).toBeVisible()
    await (await slow).finished()
    // What must not happen has no sign to wait for.
    await page.waitForTimeout(500)
    await expect(box(page)).toHaveValue('warranty')
    await expect(tile(page, 'Find a partner in Lisbon')).toHaveCount(0)
  })

  await test.step('a wrong query says what is wrong, and the helper completes a right one', async () => {
    await searchFor(page, 'state=')
    await expect(page.getByRole('alert')).toContainText('Something is missing after state=')
    // Filled in without Enter: the helper has to add to the text that is there and keep it. The
    // button shows a full name, while the query gets `@{ada}`.
    await box(page).fill('project!="Parts catalogue"')
    await press(page, 'Owner')
    await page.getByRole('dialog').getByRole('button', { name: 'Ada Moreau' }).click()
    await expect(box(page)).toHaveValue('project!="Parts catalogue" @{ada} in {Owner}')
    await expect(box(page)).toBeFocused()
    await press(page, 'Due date')
    await press(page, 'After...')
    // An exact match keeps 10 to 19, 21 and 31 out, and `.first()` takes the earlier day if two
    // months show a 1.
    await page.getByRole('grid').getByText('1', { exact: true }).first().click()
    await expect(box(page)).toHaveValue(/in \{Owner\} \{Due date\}>/)
    // Enter isn't pressed in this part; the results have to come after a click away from the box.
    await page.mouse.click(1200, 700)
    await expect(tile(page, 'Find a partner in Lisbon')).toBeVisible()
  })

  await press(page, 'List')
  await press(page, 'Kanban')
  await press(page, 'Grouped by Status')
  await press(page, 'Swimlanes: Workspaces')
  await page.keyboard.press('Escape')
  // A locator is looked up anew at each use, so this one serves before saving, after Back and
  // after the reload. Its name joins the column's status and the swimlane's workspace.
  const cell = page.getByRole('group', { name: 'To do, Spring launch' })
  await expect(cell).toContainText('Compare three couriers')

  await press(page, 'Unsaved view')
  await page.getByPlaceholder('Title').fill('Mine')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('heading', { name: 'Mine' })).toBeVisible()
  const address = page.url()

  await searchFor(page, 'warranty')
  await expect(page.getByRole('button', { name: 'Unsaved view' })).toBeVisible()
  // Proves that the newer search has reached the cell. Without this, the check after `goBack`
  // could pass on cards that had never left.
  await expect(cell).not.toContainText('Compare three couriers')
  await page.goBack()
  await expect(cell).toContainText('Compare three couriers')
  await expect(page).toHaveURL(address)
  // A reload drops what the page holds in memory, so query and grouping must be restored from
  // elsewhere. The history survives it, which lets `goForward` still lead to `warranty`.
  await page.reload()
  await expect(cell).toContainText('Compare three couriers')
  await expect(page.getByRole('button', { name: 'Grouped by Status and Workspaces' })).toBeVisible()

  await page.goForward()
  await expect(box(page)).toHaveValue('warranty')
})

test('a saved search counts the cards that it shows, and its bar stays in reach', async ({
  page,
  signInAs,
  askAs,
}) => {
  const { id } = await askAs<View>('ada', 'POST /views', {
    name: 'Marketing and sales',
    mode: 'timeline',
    filter: 'archived=yes or couriers',
    filter_scopes: [['project', 1]],
    group_by: [{ type: 'projects', id: 'projects' }],
  })
  await signInAs('ada', `/search?v=${id}`)
  await expect(page.getByText('1 cards found')).toBeVisible()
  await searchFor(page, 'couriers')
  await expect(page.getByRole('button', { name: 'Unsaved view' })).toBeVisible()
  // A click fails if the button is covered or can't be scrolled into view, so this also checks
  // that the bar can be reached after the new search.
  await press(page, 'Go to period')
  await expect(page.getByRole('button', { name: 'Next month' }).first()).toBeVisible()
})

test('the quick search leads to a card and to a workspace without the mouse', async ({ page, signInAs }) => {
  await signInAs('ada', '/p/editorial-calendar')
  const field = page.getByRole('combobox', { name: 'Search across all workspaces...' })
  await expect(page.getByRole('button', { name: 'Search across all workspaces...' })).toBeVisible()

  await page.keyboard.press('Shift+S')
  await expect(field).toBeFocused()
  // `\n` is typed as Enter, which sends the query.
  await page.keyboard.type('couriers\n')
  await expect(tile(page, 'Compare three couriers')).toBeVisible()
  await expect(page.getByText(/^\d+ cards found$/)).toBeAttached()
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await expect(field).toBeHidden()
  await expect(page.getByRole('dialog')).toContainText('Spring launch')
  // The board behind would take the number for that of one of its own cards.
  await expect(page).not.toHaveURL(/#\d+$/)

  await page.keyboard.press('ControlOrMeta+k')
  await expect(field).toBeFocused()
  await page.keyboard.type('nothing')
  // The first Escape empties the field but leaves it open and focused, as the next word is typed
  // without opening it again.
  await page.keyboard.press('Escape')
  await expect(field).toHaveValue('')
  // Capitals on purpose of the check: the workspace has to be found whatever the case.
  await page.keyboard.type('SUPP')
  await page.keyboard.press('ArrowUp')
  await page.keyboard.press('Control+Enter')
  await expect(page).toHaveURL(/\/p\/support-desk/)
  await expect(page.getByRole('dialog')).toHaveCount(0)
  // Screen readers would come to it at the end of each later page.
  await expect(page.getByText(/cards found$/)).toHaveCount(0)
})
