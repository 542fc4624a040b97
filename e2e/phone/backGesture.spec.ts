/*
 * Plays the "Back" gesture in three settings: a browser that hands it to the page's CloseWatcher,
 * a browser that turns it into a step in the history, and the shell that FakePhone stands for.
 * closeOneByOne holds the sequence that the first and the last of them share. It takes the gesture
 * as a callback, so the same expectations judge both. The second test expects one step back to
 * remove the stacked dialogs together while the board's address stays.
 */
import type { BrowserContext, Page } from '@playwright/test'
import { expect, phone, test } from '../fixture'
import { enter } from '../site'
import { FakePhone } from './fakePhone'

test.use({ ...phone, permissions: ['local-network-access'] })

interface Watcher {
  requestClose(): void
  destroy(): void
}
declare global {
  interface Window {
    CloseWatcher: new () => Watcher
    watcher?: Watcher
  }
}

/** Android's browsers give the gesture to the page that watches for it. Those of a desk have only the Escape key. */
async function giveGesture(context: BrowserContext): Promise<(page: Page) => Promise<void>> {
  await context.addInitScript(() => {
    // The replacement has to be in place before the page's own scripts run, because a watcher made
    // from the native class would never reach window.watcher.
    window.CloseWatcher = class extends window.CloseWatcher {
      constructor() {
        super()
        window.watcher = this
      }

      override destroy() {
        super.destroy()
        window.watcher = undefined
      }
    }
  })
  return (page) =>
    page.evaluate(() => {
      // requestClose takes the route of a real close request, so the page's own handlers do the
      // closing. Without a watcher, the gesture is a plain step back.
      if (window.watcher) window.watcher.requestClose()
      else history.back()
    })
}

/** A card with an open picker lies over the board; then the menu lies over it. */
async function closeOneByOne(page: Page, goBack: () => Promise<void>): Promise<void> {
  const card = page.getByRole('dialog', { name: 'A lamp that dims' })
  const picker = page.getByRole('dialog', { name: 'No one' })
  const menu = page.getByRole('button', { name: 'Menu', exact: true })
  await page.getByRole('main').getByRole('link', { name: 'Spring launch' }).first().tap()
  await page.getByRole('article').filter({ hasText: 'A lamp that dims' }).tap()
  await card.getByRole('button', { name: 'No one' }).tap()
  await expect(picker).toBeVisible()
  await goBack()
  await expect(picker).toHaveCount(0)
  await expect(card).toBeVisible()
  await goBack()
  await expect(card).toHaveCount(0)

  await menu.tap()
  await expect(page.getByRole('navigation', { name: 'Workspaces' })).toBeVisible()
  await goBack()
  await expect(page.getByRole('navigation', { name: 'Workspaces' })).toBeHidden()
  // The address still names the board, so the gesture closed the menu without taking a step in the
  // history as well. The next one takes that step.
  await expect(page).toHaveURL(/spring-launch/)
  await goBack()
  await expect(page).toHaveURL(/dashboard$/)
}

test('in a browser, "Back" closes what is open, one after another, and then goes back', async ({
  page,
  context,
}) => {
  const goBack = await giveGesture(context)
  await enter(page, 'ada')
  await closeOneByOne(page, () => goBack(page))
})

test('where the browser keeps the gesture to itself, what lies over a card goes with it', async ({
  page,
  signInAs,
}) => {
  await signInAs('ada', '/p/spring-launch')
  await page.getByRole('article').filter({ hasText: 'A lamp that dims' }).tap()
  await page.getByRole('button', { name: 'Attach files' }).tap()
  await page.getByRole('button', { name: 'Take a picture' }).tap()
  await expect(page.getByRole('dialog', { name: 'Take a picture' })).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(page).toHaveURL(/spring-launch/)
})

test('in the shell it does the same, and leaves the application from its first page', async ({
  context,
  request,
  site,
}) => {
  const shell = new FakePhone(context, 'Android', 'en-GB')
  const answer = await request.post('/test/token', { data: { user: 'ada' } })
  const { token } = (await answer.json()) as { token: string }
  shell.secrets.set('accessToken', JSON.stringify({ token, server: site.url }))
  await context.addInitScript((url) => {
    if (location.protocol === 'https:') localStorage.setItem('morvaneBaseUrl', url)
  }, site.url)
  const page = await shell.start()
  await closeOneByOne(page, () => shell.goBack())
  expect(shell.isLeft).toBe(false)
  // closeOneByOne ended on the dashboard with the application still in front. This gesture merely
  // sends the page a backButton event, and the page answers by calling minimizeApp in its own
  // time, hence the poll.
  await shell.goBack()
  await expect.poll(() => shell.isLeft).toBe(true)
})
