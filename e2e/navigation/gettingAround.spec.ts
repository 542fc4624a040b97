/*
 * Moves through the app by its sidebar as Ada, who is signed in before each test. On a wide screen
 * the rail opens workspaces, narrows everything to one organisation and lets views be reordered by
 * dragging. On a phone the same sidebar covers the page, so those tests check that it gives way
 * after a choice and that focus returns to where it came from.
 */
import { expect, phone, test } from '../fixture'

test.beforeEach(({ signInAs }) => signInAs('ada'))

test('the rail leads to every workspace, by mouse and by keyboard', async ({ page }) => {
  const rail = page.getByRole('navigation', { name: 'Workspaces' })
  // The rail still grows while the workspaces arrive, and the mouse would rest beside its aim.
  await expect(async () => {
    // Each try first takes the mouse off the rail, so that the hover enters the link anew. The
    // limit of five seconds lets a click that missed fail soon enough for another try.
    await page.mouse.move(640, 700)
    await rail.getByRole('link', { name: 'Harbour Press' }).hover()
    await page.getByRole('button', { name: 'Editorial calendar' }).click({ timeout: 5000 })
  }).toPass()
  await expect(page.getByRole('heading', { name: 'Editorial calendar', level: 1 })).toBeAttached()

  const acme = rail.getByRole('link', { name: 'Acme' })
  await acme.focus()
  await page.keyboard.press('Enter')
  // The keyboard must not get lost: opening moves the focus into the dialog, and Escape gives it
  // back to the link.
  await expect(page.getByRole('dialog').getByRole('button', { name: 'Acme' })).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(acme).toBeFocused()
})

test('who works in one organisation sees nothing else, until they look at all again', async ({ page }) => {
  const switchTo = async (name: string) => {
    await page.getByRole('button', { name: 'Ada Moreau' }).click()
    await page.getByRole('button', { name: 'Switch organization' }).click()
    await page.getByRole('dialog').getByRole('button', { name }).click()
  }
  const rail = page.getByRole('navigation', { name: 'Workspaces' })
  const others = rail.getByRole('link', { name: 'Harbour Press' })
  await switchTo('Acme')
  await expect(page.getByRole('heading', { name: 'Acme', level: 1 })).toBeVisible()
  await expect(others).toBeHidden()
  // Even the address of the dashboard leads to the chosen organisation, until all of them are
  // selected again.
  await page.goto('/#/dashboard')
  await expect(page).toHaveURL(/#\/o\/acme$/)
  await switchTo('All organizations at once')
  await expect(page).toHaveURL(/#\/dashboard$/)
  await expect(others).toBeVisible()
})

test('a view can be moved in its list', async ({ page }) => {
  await page.goto('/#/p/spring-launch')
  // The filter keeps other views of the sidebar out of the comparison. A locator is evaluated anew
  // at each use, so `views` also reads the order after the reload.
  const views = page.locator('.nav-sidebar-view').filter({ hasText: /Everything|By team|Only the main/ })
  await expect(views).toHaveText([/Everything/, /By team/, /Only the main/])
  // The waiting starts before the drag, since an answer that came before it would be missed. It is
  // awaited only after the drop, so that the reload cannot overtake the saving.
  const saved = page.waitForResponse(/reorder/)
  await views.first().hover()
  await page.mouse.down()
  const { x, y } = (await views.last().boundingBox())!
  // The target is measured from the top left corner of the last entry. Several steps give the page
  // a series of moves to follow instead of one jump.
  await page.mouse.move(x + 40, y + 20, { steps: 8 })
  await page.mouse.up()
  await saved
  await page.reload()
  await expect(views).toHaveText([/By team/, /Only the main/, /Everything/])
})

test.describe('on a phone', () => {
  test.use(phone)

  test('the sidebar lies over the page and makes way for what was chosen', async ({ page }) => {
    const home = page.getByRole('link', { name: 'Home' }).last()
    await expect(home).toBeHidden()
    const menu = page.getByRole('button', { name: 'Menu', exact: true })
    await menu.press('Enter')
    // Opened by keyboard, the sidebar takes the focus to its first link, and Escape returns it to
    // the menu button.
    await expect(page.getByRole('navigation').getByRole('link').first()).toBeFocused()
    await page.keyboard.press('Escape')
    await expect(menu).toBeFocused()
    await menu.tap()
    await home.tap()
    await expect(home).toBeHidden()
    await page.getByRole('button', { name: 'Menu', exact: true }).tap()
    await page.getByRole('navigation').getByRole('link', { name: 'Notebook' }).first().tap()
    await expect(page.getByRole('heading', { name: 'Notebook', level: 1 })).toBeVisible()
    await expect(page.getByRole('navigation', { name: 'Workspaces' })).toBeHidden()
  })

  test('"Back" leaves no menu of the sidebar over the next page', async ({ page }) => {
    await page.goto('/#/inbox')
    await page.getByRole('button', { name: 'Menu', exact: true }).tap()
    await page.getByRole('navigation').getByRole('link', { name: 'Acme' }).first().tap()
    await expect(page.getByRole('dialog', { name: 'Acme' })).toBeVisible()
    // The dialog is expected to add no step to the history: going back from the inbox leads
    // straight to the dashboard.
    await page.goBack()
    await expect(page).toHaveURL(/dashboard$/)
    await expect(page.getByRole('dialog')).toHaveCount(0)
  })
})
