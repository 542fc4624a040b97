/*
 * Checks that the address decides what a board shows: which view, which card, which cover, for
 * whoever opens it and however quickly it changes. Every test starts with Ada signed in on the
 * same workspace. Colleagues act beside her, either in a page of their own through `openAs` or by
 * bare requests through `askAs`, and the tests then look at what the open pages make of it.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../fixture'

test.beforeEach(({ signInAs }) => signInAs('ada', '/p/spring-launch'))

const showsView = (page: Page, name: string) =>
  expect(page.locator('.nav-sidebar-view.active')).toHaveText(name)
const card = (page: Page, title: string) => page.locator('.board').getByText(title, { exact: true })

test('an address leads to the same view, back and forward, again and for a colleague', async ({
  page,
  openAs,
}) => {
  await showsView(page, 'Board')
  const columns = page.locator('.kanban-viewport')
  await columns.getByRole('article').first().waitFor()
  // Scrolled to the far right first, so that the 0 expected in the next view is a new start and
  // not the position the columns had all along.
  await columns.evaluate((board) => board.scrollTo({ left: board.scrollWidth }))
  await expect(columns).not.toHaveJSProperty('scrollLeft', 0)
  await page.getByRole('navigation').getByText('Who does what').click()
  await showsView(page, 'Who does what')
  await expect(columns).toHaveJSProperty('scrollLeft', 0)
  const address = page.url()
  await page.goBack()
  await showsView(page, 'Board')
  await page.goForward()
  await showsView(page, 'Who does what')
  expect(page.url()).toBe(address)
  await page.reload()
  await showsView(page, 'Who does what')

  // `slice(1)` drops the `#`, which leaves a path of the kind that `openAs` takes elsewhere, such
  // as `/p/support-desk`.
  const colleague = await openAs('ben', new URL(address).hash.slice(1))
  await showsView(colleague, 'Who does what')

  // A filter that is still being typed belongs to the view that is left.
  const filter = page.getByRole('searchbox', { name: 'Filter' })
  await filter.fill('lamp')
  await page.goBack()
  await showsView(page, 'Board')
  await expect(filter).toHaveValue('')
  await page.goForward()
  await expect(filter).toHaveValue('lamp')
})

test('the suggested view of archived cards shows those without a column, too', async ({ page }) => {
  await page.getByRole('button', { name: 'Add view' }).first().click()
  await page.getByRole('button', { name: 'Archived cards' }).click()
  await expect(card(page, 'Radio advertisement')).toBeVisible()
})

test('a workspace that a colleague has deleted says so', async ({ openAs, askAs, request }) => {
  const ben = await openAs('ben', '/p/support-desk')
  await expect(card(ben, 'Can I get a longer cable?')).toBeVisible()
  await askAs('ada', 'DELETE /projects/2')
  // A failed attempt is repeated as a whole: the news is sent again, and the message gets another
  // 3 seconds to appear.
  await expect(async () => {
    // The first news may come before the connection.
    await request.post('/test/push', { data: { user: 'ben', event: 'leave_project' } })
    await expect(ben.getByText('Not Found!')).toBeVisible({ timeout: 3000 })
  }).toPass()
})

test('the cover of the workspace lies behind its board, and behind nothing else', async ({ page, askAs }) => {
  const main = page.getByRole('main')
  await expect(main).toHaveCSS('background-image', /^url/)
  await askAs('ada', 'PUT /projects/1', { image_cover: null, color: '#aa0000' })
  await expect(main).toHaveCSS('background-image', 'none')
  // `#aa0000` has no green or blue in it, so its hue is 0.
  await expect(page.locator('html')).toHaveCSS('--theme-base-hue', '0')

  await page.goto('/#/p/support-desk')
  // A cover has to be seen here first, or else its absence from the dashboard would prove nothing.
  await expect(main).toHaveCSS('background-image', /^url/)
  await page.goto('/#/dashboard')
  await expect(main).toHaveCSS('background-image', 'none')
})

test('boards are complete however fast one clicks, and without a connection', async ({ page, askAs }) => {
  // Setting the hash changes the route without loading a document, so it works offline, too.
  // `void` keeps the assigned string from being returned.
  const go = (hash: string) => page.evaluate((hash) => void (location.hash = hash), hash)
  await expect(card(page, 'Launch day')).toBeVisible()
  // The longer the pause, the further the opening of one board has come when the next address
  // interrupts it.
  for (const pause of [0, 30, 100, 300]) {
    await go('#/p/spring-launch/51')
    await page.waitForTimeout(pause)
    await go('#/p/spring-launch')
    await page.waitForTimeout(pause)
  }
  await expect(card(page, 'Launch day')).toBeVisible()

  // What others do is still heard.
  const cards = await askAs<{ id: number; title: string }[]>('ben', 'GET /projects/1/cards')
  const { id } = cards.find(({ title }) => title === 'Launch day')!
  await askAs('ben', `PUT /cards/${id}`, { title: 'The big day' })
  await expect(card(page, 'The big day')).toBeVisible()

  await page.context().setOffline(true)
  await expect(page.getByText('You are offline')).toBeVisible()
  // Both addresses were visited above while there was still a connection.
  await go('#/p/spring-launch/51')
  await expect(card(page, 'Fold a box out of one sheet')).toBeVisible()
  await go('#/p/spring-launch')
  await expect(card(page, 'The big day')).toBeVisible()
})
