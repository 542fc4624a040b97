/*
 * Walks through the fields of one card in a real browser: they are added, edited, deleted, dragged
 * and opened to a role. In most tests a second person has the same card open, and that page has to
 * follow without a reload. The helpers build locators or gestures, and each test signs in before
 * it uses them. Refusals are arranged by posting a rule to /test/rules just before the action that
 * is to meet it.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, test } from '../fixture'

const card = '/p/spring-launch#12'

/**
 * Without `exact`, "Cost" would match "Cost with tax" as well, and Playwright refuses to act on
 * two elements.
 */
const field = (page: Page, name: string) =>
  page.locator('.card-view').getByRole('group', { name, exact: true })
const namesIn = (part: Locator) => part.locator('.field-name')
const choose = (page: Page, name: string | RegExp) =>
  page.locator('.drop').getByRole('button', { name }).first().click()

/**
 * Both ends must be on the screen: an element that isn't visible has no box, and taking x and y
 * from null throws.
 */
async function drag(page: Page, name: string, to: Locator): Promise<void> {
  await field(page, name).locator('.field-name').hover()
  await page.mouse.down()
  const { x, y } = (await to.boundingBox())!
  // Several small moves, as a hand makes them; the target point lies just inside the upper left
  // corner.
  await page.mouse.move(x + 20, y + 5, { steps: 8 })
  // Releasing before the drag has begun would drop nothing, so the placeholder is awaited first.
  await expect(page.locator('.sortable-placeholder')).toBeVisible()
  await page.mouse.up()
}

test('a field is added between others, defined, filled and deleted before the eyes of a colleague', async ({
  page,
  signInAs,
  openAs,
}) => {
  await signInAs('ada', card)
  const colleague = await openAs('ben', card)
  await field(page, 'Owner').hover()
  await page.getByRole('button', { name: 'Add field here' }).click()
  await choose(page, /^Text/)
  await field(page, 'text n°1').locator('.field-name').dblclick()
  await page.keyboard.type(' Studio ')
  await page.keyboard.press('Enter')
  // Counted from 0, so the new field is the second one in the side bar.
  await expect(namesIn(colleague.locator('.card-sidebar')).nth(1)).toHaveText('Studio')

  await page.getByRole('button', { name: 'Options of the field Studio' }).click()
  await choose(page, 'Options')
  await expect(page.getByLabel('Name:')).toBeFocused()
  await page.getByLabel('Description:').fill('Where we shoot')
  await page.getByRole('button', { name: 'Save' }).click()
  await expect(field(colleague, 'Studio').getByLabel('Where we shoot')).toBeVisible()

  await field(page, 'Studio').getByRole('textbox').fill('Old mill')
  await page.keyboard.press('Enter')
  await expect(field(page, 'Studio').getByRole('button', { name: 'Old mill' })).toBeFocused()
  await expect(field(colleague, 'Studio')).toContainText('Old mill')

  await page.getByRole('button', { name: 'Options of the field Studio' }).click()
  await choose(page, 'Delete this field')
  await page.getByRole('alertdialog').locator('.confirm').click()
  await expect(field(colleague, 'Studio')).toBeHidden()
})

test('typed text outlasts a colleague, a refusal and the closing of its card', async ({
  page,
  signInAs,
  openAs,
  request,
}) => {
  await signInAs('ada', card)
  const colleague = await openAs('ben', card)
  // Looked up anew at each use, so it may be defined before the value has been clicked and any
  // textbox exists.
  const cost = field(page, 'Cost').getByRole('textbox')
  await field(page, 'Cost').getByRole('button', { name: '850' }).click()
  await page.keyboard.type('90')
  await field(colleague, 'Cost').getByRole('button', { name: '850' }).click()
  await colleague.keyboard.type('100')
  await colleague.keyboard.press('Enter')
  // 100 with tax is 120, which proves that the colleague's value has arrived here. Only then does
  // it mean something that the open editor still holds 90.
  await expect(field(page, 'Cost with tax')).toContainText('120')
  await expect(cost).toHaveValue('90')

  // Used up by the first save, so that the same Enter succeeds once the card has been opened
  // again.
  const refusal = {
    path: '/attributes/',
    method: 'POST',
    status: 403,
    error: 'The budget is closed',
    times: 1,
  }
  await request.post('/test/rules', { data: refusal })
  await page.keyboard.press('Enter')
  await expect(page.getByRole('alertdialog')).toContainText(refusal.error)
  await page.keyboard.press('Escape')
  await page.locator('.card-view').getByRole('button', { name: 'Close' }).click()
  await expect(cost).toBeHidden()
  await page.goto(`/#${card}`)
  await expect(cost).toHaveValue('90')
  await cost.press('Enter')
  // 90 with tax, at the rate that made 120 of 100.
  await expect(field(colleague, 'Cost with tax')).toContainText('108')

  const notes = field(page, 'Notes')
  await page.getByText('Details', { exact: true }).click()
  await notes.getByRole('button', { name: 'Click to add' }).click()
  await notes.getByRole('textbox').press('x')
  await page.keyboard.press('Escape')
  await expect(notes).toContainText('You have unsaved changes.')
})

test('fields are dragged within the side bar, into a tab and above the tabs; a refused one returns', async ({
  page,
  signInAs,
  request,
}) => {
  await signInAs('ada', card)
  const sidebar = namesIn(page.locator('.card-sidebar'))
  await drag(page, 'Priority', field(page, 'Owner'))
  await expect(sidebar.first()).toHaveText('Priority')

  // Notes lies in this tab and has no box to drag to until the tab is open.
  await page.getByRole('button', { name: 'Details', exact: true }).click()
  await drag(page, 'Owner', field(page, 'Notes'))
  await drag(page, 'Due date', page.locator('.card-top-fields'))
  await expect(page.getByRole('group', { name: 'Due date' })).toHaveCount(1)

  await request.post('/test/rules', { data: { path: '/move', status: 403, error: 'No', times: 1 } })
  // Dropped here, Labels would come first, as Priority did above; after the refusal Priority has
  // to lead again.
  await drag(page, 'Labels', field(page, 'Priority'))
  await expect(page.getByRole('alertdialog')).toBeVisible()
  await expect(sidebar.first()).toHaveText('Priority')

  await page.reload()
  await page.getByRole('button', { name: 'Details', exact: true }).click()
  await expect(sidebar.first()).toHaveText('Priority')
  // A list compares number and order too: the field above the tabs, then Owner where it was
  // dropped, before Notes.
  await expect(namesIn(page.locator('.card-content'))).toHaveText(['Due date', 'Owner', 'Notes'])
})

test('a role is given the right to one field, and loses it again', async ({ page, signInAs, openAs }) => {
  await signInAs('ada', card)
  const reader = await openAs('mo', card)
  const value = field(reader, 'Cost').getByRole('button', { name: '850' })
  // Awaited first, because a button that hasn't been drawn yet would count as hidden too.
  await expect(field(reader, 'Cost')).toContainText('850')
  await expect(value).toBeHidden()

  // The name may end in "All cards"; the anchors keep "Cost with tax" out.
  await page.getByRole('button', { name: /^Options of the field Cost( All cards)?$/ }).click()
  await choose(page, 'Permissions')
  const right = page.getByRole('checkbox', { name: 'Careful "Proof" Reader: Cost' })
  await right.click()
  await expect(value).toBeVisible()
  await right.click()
  await expect(value).toBeHidden()
})
