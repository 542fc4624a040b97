/*
 * Follows an organisation from its founding to its deletion, and checks where the creator dialog
 * and the focus end up. In the long test Ben works at a desk while Chiara, a plain member, looks
 * on from a phone: what he sets up she may see but not change. Both pages stay open to the end,
 * because the deletion has to reach hers as well. `askAs` checks on the server what the pages only
 * show.
 */
import type { Page } from '@playwright/test'
import { expect, phone, test } from '../fixture'

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const settings = (page: Page) => page.getByRole('dialog', { name: 'Organization settings' })
const panels = (page: Page) => settings(page).getByRole('navigation').getByRole('button')
/**
 * Each pair is a panel and the name of what Ben creates there; Chiara looks for the same names
 * later.
 */
const shared = [
  ['Contexts', 'Firing'],
  ['Card types', 'Vase'],
]

test('an organisation is founded and set up, and who is invited finds what their level allows', async ({
  page,
  signInAs,
  openAs,
  askAs,
}) => {
  await signInAs('ben', '/dashboard#create-org')
  await page.getByLabel('Name:').fill('Kiln')
  await button(page, 'Create').click()
  const invites = page.getByPlaceholder('email or Morvane username')
  await expect(invites.first()).toBeFocused()
  await invites.first().fill('chiara')
  await invites.last().fill('new@example.com')
  await button(page, 'Send invites').click()
  await expect(page).toHaveURL(/#\/o\/kiln$/)
  // Chiara has an account and counts as a member at once, which makes two with Ben. The unknown
  // address stays an invite.
  expect(await askAs('ben', 'GET /organizations/kiln')).toMatchObject({ nb_members: 2, nb_invites: 1 })

  await button(page, 'Add team').click()
  await page.getByLabel('Team name:').fill('Glaze')
  await page.keyboard.press('Enter')
  await expect(page).toHaveURL(/#\/o\/kiln\/glaze$/)
  await page.getByRole('main').getByRole('link', { name: 'New workspace' }).click()
  await page
    .getByRole('region', { name: 'Create workspace from scratch' })
    .getByRole('button')
    .first()
    .click()
  await page.getByLabel('Workspace name:').fill('Recipes')
  await button(page, 'Create').click()
  await expect(page).toHaveURL(/#\/p\/recipes/)
  expect(await askAs('ben', 'GET /projects/recipes')).toMatchObject({ team: { name: 'Glaze' } })

  await page.goto('/#/o/kiln#contexts')
  for (const [panel, name] of shared) {
    await panels(page).getByText(panel).click()
    await button(page, 'Create').click()
    await settings(page).getByRole('textbox').first().fill(name)
    await button(page, 'Save').click()
    await expect(settings(page).getByRole('group', { name })).toBeVisible()
  }

  const chiara = await openAs('chiara', '/o/kiln#options', phone)
  // The whole list, in this order. Her address asked for the options, but that panel, which Ben
  // uses below, isn't among them.
  await expect(panels(chiara)).toHaveText([
    'Workspace roles',
    'Templates',
    'Card types',
    'Contexts',
    'Integrations',
  ])
  for (const [panel, name] of shared) {
    await panels(chiara).getByText(panel).click()
    await expect(settings(chiara).getByRole('group', { name })).toBeVisible()
    await expect(settings(chiara).getByRole('region').getByRole('button')).toHaveCount(0)
  }
  // Attached is enough: on a narrow screen the link need not be in view.
  await expect(chiara.getByRole('link', { name: 'Glaze' })).toBeAttached()
  await expect(chiara.getByText('Add team')).toHaveCount(0)
  await expect(chiara.getByText('Recipes')).toHaveCount(0)
  // The server refuses it too, so the workspace isn't merely left out of her page.
  await expect(askAs('chiara', 'GET /projects/recipes')).rejects.toThrow('403')

  await panels(page).getByText('Options').click()
  await button(page, 'Delete this organization').click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click()
  for (const left of [page, chiara]) {
    await expect(left).toHaveURL(/#\/dashboard$/)
    await expect(settings(left)).toBeHidden()
  }
})

test('the creator opens over the organisation in focus, and goes with that page', async ({
  page,
  signInAs,
  askAs,
}) => {
  // The focus is stored before the page opens, since the dashboard address itself names no
  // organisation.
  await askAs('ada', 'PUT /app-params', { params: { appContextFocus: ['org', 1] }, merge: true })
  await signInAs('ada', '/dashboard#create-org')
  await expect(page.getByLabel('Name:')).toBeVisible()
  await expect(page).toHaveURL(/#\/o\/acme$/)
  // Only the hash changes, so the application isn't loaded anew and has to close the dialog
  // itself.
  await page.goto('/#/inbox')
  await expect(page.getByLabel('Name:')).toBeHidden()
})

test('the invitation that fills an organisation leaves the focus on the notice', async ({
  page,
  signInAs,
}) => {
  await signInAs('nora', '/o/harbour-press')
  await button(page, 'Invite').click()
  await page.getByLabel('Invite people:').fill('one@example.com, two@example.com')
  // Pressed by key, so the focus is on the button when the invitation goes out and must move from
  // there to the notice.
  await button(page, 'Send invite').press('Enter')
  await expect(page.getByText('You have reached the maximum number of allowed users')).toBeFocused()
})
