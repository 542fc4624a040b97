/*
 * Builds up an empty project through its menus until its board has columns, a card type, a rule
 * and an automation, and then drags a card through them. It is one test whose steps rely on those
 * before: the number field made early is used by the automation and by the rule, and the card Noor
 * is carried from column to column. `askAs` plays the part of a change made elsewhere and reads
 * the final state from the server.
 */
import type { Page } from '@playwright/test'
import type { CardGroup, Project } from '../../src/services/records'
import { expect, test } from '../fixture'

/** What the first field for a number is called. */
const field = 'number n°1'

const column = (page: Page, title: string) => page.getByRole('region', { name: title, exact: true })

async function drag(page: Page, title: string, to: string): Promise<void> {
  await page.locator('.card-tile .title', { hasText: title }).hover()
  await page.mouse.down()
  // Measured with the button already down, so that the goal is where the column stands during the
  // drag. A column that isn't visible has no box, and the destructuring throws.
  const { x, y, width } = (await column(page, to).boundingBox())!
  await page.mouse.move(x + width / 2, y + 70, { steps: 12 })
  // Letting go before the placeholder shows could drop the card outside the column.
  await expect(column(page, to).locator('.drag-placeholder')).toBeVisible()
  await page.mouse.up()
}

test('an empty board becomes a process of its own', async ({ page, signInAs, askAs }) => {
  // Triples the time limit, as the steps all run within one test.
  test.slow()
  const { slug, top_level_card: board } = await askAs<Project>('ada', 'POST /projects', { title: 'Hiring' })
  await signInAs('ada', `/p/${slug}`)
  const menu = page.locator('.drop')
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  async function choose(...names: string[]): Promise<void> {
    // The names are clicked in turn, so they must follow the order in which the menu opens its
    // parts. Exact names matter, as `Set date range` and `Set field` begin alike.
    for (const name of names) await menu.getByRole('button', { name, exact: true }).click()
  }
  async function enter(label: string | RegExp, text: string): Promise<void> {
    await menu.getByLabel(label).fill(text)
    // Another field of the menu may take the focus a moment after it has opened.
    await menu.getByLabel(label).press('Enter')
  }
  async function closeMenu(): Promise<void> {
    await page.keyboard.press('Escape')
    await expect(menu).toHaveCount(0)
  }
  async function addContext(name: string): Promise<void> {
    await page.locator('.mod-group-by').click()
    await enter('Add new context', name)
    await expect(button(`Add new ${name}`)).toBeVisible()
  }

  await test.step('a context with columns, and a card', async () => {
    await addContext('Stage')
    await choose('Settings: Stage')
    await button('Settings').click()
    await page.getByLabel('Name:', { exact: true }).fill('Stages')
    // Makes a drop between the stages a move: at the end Noor is in Hired and no longer in
    // Applied.
    await page.getByLabel('Cards can only be in one group').check()
    await page.getByRole('dialog').getByRole('button', { name: 'Save' }).click()
    await expect(page.getByText('No groups')).toBeVisible()
    await page.keyboard.press('Escape')
    await expect(page.getByRole('dialog')).toHaveCount(0)

    // Exact names heed case. The button read `Add new Stage` when the context was made, and after
    // the settings it reads `Add new stage`.
    await button('Add new stage').click()
    const title = page.getByPlaceholder('Add a stage')
    for (const [index, name] of ['Hired', 'Interview', 'Applied'].entries()) {
      // The field comes filled with a numbered name, and typing has to replace it. Tab goes on to
      // the next column, while Enter after the last one leads to a new card in it.
      await expect(title).toHaveValue(`Stage ${index + 1}`)
      await page.keyboard.type(name)
      await page.keyboard.press(name === 'Applied' ? 'Enter' : 'Tab')
    }
    await expect(column(page, 'Applied').getByRole('textbox')).toBeFocused()
    await page.keyboard.type('Noor\n')
    await page.keyboard.press('Escape')
  })

  await test.step('a card type with a field', async () => {
    await page.locator('.card-tile a, .card-tile .title').getByText('Noor').click()
    await page.getByTitle('Card type').click()
    await enter('Create new type', 'Candidate')
    await expect(page.getByTitle('Card type', { exact: true })).toContainText('Candidate')
    await closeMenu()
    await page.getByRole('button', { name: 'Add field' }).first().click()
    await choose('Number')
    await expect(page.getByRole('textbox', { name: field })).toBeVisible()
    await page.getByRole('button', { name: 'Close', exact: true }).click()
  })

  await test.step('colour, limit, state, dates and an automation', async () => {
    await button('Settings: Hired').click()
    // The hex digits are checked below as the browser reports them: 68 is 104, D8 is 216 and 9B is
    // 155.
    await choose('Green #68D89B')
    await menu.getByLabel('Associate a state').selectOption({ label: 'Completed' })
    await choose('More style')
    await enter('Maximum number of cards', '2')
    await choose('Customize style', 'Set date range')
    await menu.getByRole('gridcell').getByText('15', { exact: true }).last().click()
    await choose('Set date range', 'Automations', 'Add automated action', 'Set field', field)
    await menu.getByRole('textbox').fill('7')
    await page.keyboard.press('Enter')
    await expect(menu.getByRole('button', { name: `Set ${field}` })).toBeVisible()
    await choose('Automations')
    await closeMenu()
    await expect(column(page, 'Hired').locator('header')).toHaveCSS('background-color', 'rgb(104, 216, 155)')
    // With an end but no start, the dates begin with a question mark.
    await expect(column(page, 'Hired').getByRole('button', { name: /^\? - .*15/ })).toBeVisible()
  })

  await test.step('what is changed elsewhere shows in the open menu, and its rule refuses the card', async () => {
    await button('Settings: Interview').click()
    // The menu is still open here, and the `PUT` goes past the page. The new state must therefore
    // reach the open menu by itself.
    const groups = await askAs<CardGroup[]>('ada', `GET /cards/${board.id}/groups`)
    const { id } = groups.find(({ title }) => title === 'Interview')!
    // Noor's number is still empty at this point, so the rule must refuse the card. A value set
    // earlier would let it in and break this step.
    const changes = { card_state: 'waiting', validation_rule: `{${field}}!=empty` }
    await askAs('ada', `PUT /cards/${board.id}/groups/${id}`, changes)
    await expect(menu.locator('option:checked')).toHaveText('Waiting')
    await closeMenu()
    await drag(page, 'Noor', 'Interview')
    await expect(page.getByRole('alertdialog')).toContainText('This card does not meet the rule')
    await button('OK').click()
    await expect(column(page, 'Applied').locator('.card-tile')).toHaveCount(1)
  })

  await test.step('a dropped card is changed', async () => {
    await drag(page, 'Noor', 'Hired')
    // The 7 comes from the automation of this column, as nobody has typed it into the card. One
    // card out of a maximum of 2 then reads `1/2`.
    await expect(column(page, 'Hired').locator('.card-tile')).toContainText('7')
    await expect(column(page, 'Hired').getByRole('button', { name: '1/2' })).toBeVisible()
  })

  await test.step('a second context, set in the open card', async () => {
    await addContext('Office')
    await closeMenu()
    await page.locator('.card-tile .title', { hasText: 'Noor' }).click()
    await button('Add to groups').click()
    await choose('Set Office')
    await enter(/Add new Office/, 'Lisbon')
    // A list compares number and order as well. Hired is matched by a pattern because its dates
    // stand beside the title.
    await expect(page.locator('.card-group')).toHaveText(['Lisbon', /Hired/, 'Add to groups'])
  })

  await test.step('a group that ended in another year says in which', async () => {
    const groups = await askAs<CardGroup[]>('ada', `GET /cards/${board.id}/groups`)
    const { id } = groups.find(({ title }) => title === 'Hired')!
    await askAs('ada', `PUT /cards/${board.id}/groups/${id}`, { end_date: '2020-01-16' })
    await expect(page.locator('.card-group', { hasText: 'Hired' })).toContainText('Jan 16, 2020')
  })

  await page.reload()
  await expect(page.locator('.card-group')).toHaveText(['Lisbon', /Hired/])
  // The lists must match in length, too: one card with one field. Its state comes from the Hired
  // column, and its 7 has to be stored as a number, not as text.
  expect(await askAs('ada', `GET /cards/${board.id}/children`)).toMatchObject([
    { state: 'completed', attributes: [{ name: field, value: 7 }] },
  ])
})
