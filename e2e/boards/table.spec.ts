/*
 * Works through the table view of a board and of a search: cells, columns and rows are changed by
 * mouse and keys, and the result is read from the page. In the first test the steps build on each
 * other, from the sums and the renamed column to the row order on which the last one relies.
 * `carry` leaves the button down, so a caller can still cancel or look at hints before it releases
 * the mouse. Failures of the server are set up through `/test/rules` just before the action they
 * are meant for.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, test } from '../fixture'

const header = (page: Page, name: string) => page.getByRole('columnheader', { name, exact: true })
const headers = (page: Page) => page.locator('.table-view-header-label')
const block = (page: Page, name: string) => page.getByRole('rowgroup', { name, exact: true })
/**
 * Matches a part of the text, so `Lend lamps` still finds its row after it has become `Lend lamps
 * to schools`.
 */
const row = (within: Page | Locator, title: string) => within.locator('.table-view-row', { hasText: title })
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()

async function choose(page: Page, column: string, entry: string): Promise<void> {
  await press(page, `Options of the column ${column}`)
  await page.getByRole('dialog').getByText(entry).click()
}

/** Takes something and moves it, without letting go. */
async function carry(page: Page, from: Locator, to: Locator, x = 20): Promise<void> {
  // Takes hold 4 px from the left edge, and `x` counts from the left edge of the goal. If both are
  // the same element, it travels `x - 4` px.
  await from.hover({ position: { x: 4, y: 5 } })
  const box = (await to.boundingBox())!
  await page.mouse.down()
  // Rows are lifted only after a short press.
  await page.waitForTimeout(120)
  await page.mouse.move(box.x + x, box.y + 5, { steps: 8 })
}

// `carry` works with positions in the window, so both ends of a drag have to be in sight without
// scrolling.
test.use({ viewport: { width: 1700, height: 1100 } })

test('a board is worked as a spreadsheet', async ({ page, request, signInAs }) => {
  await signInAs('ada', '/p/spring-launch')
  await page.getByText('Everything').click()
  const ideas = block(page, 'Ideas')
  const titles = ideas.locator('.table-view-title')

  await test.step('cells are edited in place, by mouse and by keys, and add up', async () => {
    await row(page, 'Lend lamps').locator('.is-number').click()
    await page.getByRole('dialog').locator('input').fill('40')
    // The next cell is in nobody's way.
    await row(page, 'Repair evenings').locator('.is-number').click()
    // Leaves the second cell without a value. The 40 was never confirmed by Enter, so the sum
    // shows that clicking elsewhere keeps it.
    await page.keyboard.press('Escape')
    await expect(ideas.getByText('Sum: 40')).toBeVisible()

    await row(page, 'Lend lamps').getByRole('rowheader').click()
    await page.getByRole('textbox', { name: 'Title' }).fill('Lend lamps to schools')
    await page.keyboard.press('Enter')
    // The arrow keys below start from the focused cell, so focus has to be back before they are
    // pressed.
    await expect(row(page, 'Lend lamps to schools').getByRole('rowheader')).toBeFocused()
    // Out of the cells, up by the selection of rows, and into the cells again.
    await page.keyboard.press('Escape')
    for (const key of ['Up', 'Right', 'Down', 'Down', 'Right', 'Right', 'Right', 'Right', 'Right'])
      await page.keyboard.press(`Arrow${key}`)
    await page.keyboard.press('Enter')
    await page.getByRole('dialog').locator('input').fill('2.5')
    await page.keyboard.press('Enter')
    // 40 + 2.5 shows that the keys have reached the number of another row; in the same cell, 2.5
    // would have replaced the 40.
    await expect(ideas.getByText('Sum: 42.5')).toBeVisible()
  })

  await test.step('columns are resized, renamed, moved, hidden and ordered by', async () => {
    const edge = header(page, 'Cost').locator('.table-view-resizer')
    await carry(page, edge, edge, 154)
    // Pressed while the button is still down, so the 150 px are called off and the view stays
    // unchanged. The second try moves 54 - 4 = 50 px and counts.
    await page.keyboard.press('Escape')
    await page.mouse.up()
    await expect(page.getByRole('button', { name: 'Unsaved view' })).toBeHidden()
    await carry(page, edge, edge, 54)
    await page.mouse.up()
    await expect(page.getByRole('button', { name: 'Unsaved view' })).toBeVisible()
    // Two requests fail, yet Enter is pressed just twice and the second time has to succeed. The
    // first attempt must therefore use up both failures before its message shows.
    await request.post('/test/rules', {
      data: { path: '/attributes/', method: 'PUT', times: 2, status: 500 },
    })
    await choose(page, 'Cost', 'Rename')
    const name = page.getByRole('textbox', { name: 'Name' })
    await name.fill('Price')
    await name.press('Enter')
    await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click()
    // The refused name must still be in the field, so that Enter alone can send it again.
    await expect(name).toHaveValue('Price')
    await name.press('Enter')
    await expect(header(page, 'Price')).toHaveCSS('width', '200px')
    await expect(row(page, 'Lend lamps').locator('.is-number')).toHaveCSS('width', '200px')

    // Dropped 20 px into the header of Owner, near its left edge, which puts Price before it.
    await carry(page, header(page, 'Price').getByText('Price'), header(page, 'Owner'))
    await page.mouse.up()
    await choose(page, 'Due date', 'Hide column')
    await expect(headers(page)).toHaveText(['Price', 'Owner', 'Team', 'Priority', 'Labels'])
    await choose(page, 'Price', 'Move right')
    await expect(headers(page)).toHaveText(['Owner', 'Price', 'Team', 'Priority', 'Labels'])
    await page.keyboard.press('Escape')
    // Focus has to return to the button that opened the menu, although its column has moved
    // meanwhile.
    await expect(page.getByRole('button', { name: 'Options of the column Price' })).toBeFocused()

    await choose(page, 'Team', 'Order descending')
    await expect(titles).toHaveText([/Repair/, /Lend/, /A lamp/])
    // Choosing the same entry a second time gives the reverse of the first list. The last step
    // needs this order, with Repair evenings at the end.
    await choose(page, 'Team', 'Order descending')
    await expect(titles).toHaveText([/A lamp/, /Lend/, /Repair/])
  })

  await test.step('rows are typed, and dragged where the rules of a group allow it', async () => {
    await ideas.getByRole('button', { name: 'Add card' }).click()
    await ideas.getByRole('textbox').fill('Sell spare shades')
    await page.keyboard.press('Enter')
    await expect(row(ideas, 'Sell spare shades')).toContainText('#')
    await page.keyboard.press('Escape')
    // Collapsed blocks keep their headings, and a heading is what the drags below aim at.
    for (const name of ['To do', 'In progress']) await press(page, `Collapse ${name}`)

    const carried = row(page, 'Sell spare shades').getByRole('rowheader')
    const review = block(page, 'In review')
    await carry(page, carried, review.getByRole('heading'))
    // The refusal shows during the drag, before the button is released. The release then has to
    // leave the row where it was.
    await expect(review.getByRole('status')).toContainText('does not meet the validation rule')
    await page.mouse.up()
    await expect(row(ideas, 'Sell spare shades')).toBeVisible()

    // Without the answer, the server judges the drop itself.
    await request.post('/test/rules', { data: { path: 'valid-in-groups', status: 500 } })
    const moved = page.waitForResponse(/relocate/)
    await carry(page, carried, block(page, 'To do').getByRole('heading'))
    await page.mouse.up()
    expect((await moved).ok()).toBe(true)
    // The three cards from the start remain, so the typed one has left the group.
    await expect(titles).toHaveCount(3)
  })

  await test.step('an unfinished title waits, and the keys lead from its opened card to the row above', async () => {
    await ideas.getByRole('button', { name: 'Add card' }).click()
    await ideas.getByRole('textbox').fill('Rent out tripods')
    // Escape closes the field without adding the card. When it is opened again the text must still
    // be there, and Control+Enter adds the card and opens it.
    await page.keyboard.press('Escape')
    await ideas.getByRole('button', { name: 'Add card' }).click()
    await ideas.getByRole('textbox').press('Control+Enter')
    await expect(page).toHaveTitle(/Rent out tripods/)
    await expect(page.getByRole('dialog').getByText('Rent out tripods').first()).toBeVisible()
    await page.keyboard.press('PageUp')
    await expect(page).toHaveTitle(/Repair evenings/)
  })
})

test('a search is shown as a table whose columns outlast a narrower search', async ({ page, signInAs }) => {
  await signInAs('ada', '/search?q=couriers')
  await press(page, 'List')
  await press(page, 'Table')
  await press(page, 'Select fields to show in table')
  await press(page, 'Hide all columns')
  // Hiding the columns closes the menu, so it is opened again to pick the two wanted.
  await press(page, 'Select fields to show in table')
  await page.getByText('Fields visibility').click()
  for (const name of ['Workspace', 'Cost'])
    await page.getByRole('dialog').getByText(name, { exact: true }).click()
  await page.keyboard.press('Escape')
  await expect(row(page, 'Compare three couriers')).toContainText('Spring launch')

  const box = page.getByRole('textbox', { name: 'Search across workspaces...' })
  // Cost is missing from the table for the first query and must be back for the second, so a
  // search may not strike it from the chosen columns.
  for (const [query, columns] of [
    ['Hinge 0010', ['Workspace']],
    ['couriers', ['Workspace', 'Cost']],
  ] as const) {
    await box.fill(query)
    await box.press('Enter')
    await expect(headers(page)).toHaveText(columns)
  }
})
