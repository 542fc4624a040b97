/*
 * Runs the built application inside FakePhone: a whole session on both platforms, a start against
 * a server that never answers, and a start in a browser without the needed features. shell.start()
 * closes the running page and returns a new one, so a test that goes on using the page has to take
 * the new value. The browser context and shell.secrets outlive such a restart, which is how the
 * tests see what the device has kept.
 */
import type { Page } from '@playwright/test'
import type { Project } from '../../src/services/records'
import { expect, phone, test } from '../fixture'
import { FakePhone, type Platform } from './fakePhone'

// Chromium asks before a page from elsewhere may reach this machine, where the server is.
test.use({ ...phone, permissions: ['local-network-access'] })

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

async function openBoard(page: Page): Promise<void> {
  await page.getByRole('main').getByRole('link', { name: 'Spring launch' }).first().tap()
  await expect(page.getByRole('article').filter({ hasText: 'A lamp that dims' })).toBeVisible()
}

for (const platform of ['Android', 'iOS'] satisfies Platform[]) {
  test(`on ${platform} the application signs in, takes a picture, starts again without a connection and signs out`, async ({
    askAs,
    context,
    site,
  }) => {
    // The device reports de-CH, so the buttons before signing in are German. Ada's session is in
    // English, and German returns once she has logged out.
    const shell = new FakePhone(context, platform, 'de-CH')
    let page = await shell.start()
    await expect(button(page, 'Anmelden')).toBeVisible()
    // Accounts of the server that comes with the application are billed by Apple's store there.
    await expect(button(page, 'Registrieren')).toBeVisible({ visible: platform === 'Android' })
    await expect.poll(() => shell.isCovered).toBe(false)
    await button(page, 'Eigene Domain verwenden').tap()
    await page.getByLabel('Eigene Domain eingeben').fill(site.serverUrl)
    await button(page, 'Speichern').tap()
    await expect(button(page, 'Registrieren')).toBeVisible()

    const openSignIn = async () => {
      // The wait for the new page starts before the tap. Begun afterwards, it could miss a window
      // that had already opened.
      const [browser] = await Promise.all([context.waitForEvent('page'), button(page, 'Anmelden').tap()])
      const ada = browser.getByRole('button', { name: 'Ada Moreau' })
      await expect(ada).toBeVisible()
      return ada
    }
    // The first window is closed without choosing an account. The application has to cope with
    // that and open a second one, in which Ada then signs in.
    await (await openSignIn()).page().close()
    await (await openSignIn()).tap()

    await openBoard(page)
    const { top_level_card_id } = await askAs<Project>('ben', 'GET /projects/spring-launch')
    await askAs('ben', `POST /cards/${top_level_card_id}/children`, { title: 'From another phone' })
    await expect(page.getByRole('article', { name: 'From another phone' })).toBeAttached()

    await page.getByRole('article').filter({ hasText: 'A lamp that dims' }).tap()
    await button(page, 'Attach files').tap()
    await button(page, 'Take a picture').tap()
    // naturalWidth stays 0 until an image has loaded and been decoded, so a broken picture fails
    // here. The prefix of src demands the uploaded copy from the server, not the camera's file at
    // the shell's own address.
    await expect(
      page.getByRole('dialog').locator(`img[src^="${site.serverUrl}"][src*=jpeg]`),
    ).not.toHaveJSProperty('naturalWidth', 0)

    const { token } = JSON.parse(shell.secrets.get('accessToken')!) as { token: string }
    // The token belongs in the shell's secure store. A copy in either web storage would fail this
    // line.
    expect(await page.evaluate(() => JSON.stringify([localStorage, sessionStorage]))).not.toContain(token)

    page = await shell.start()
    await openBoard(page)
    // Nobody is so quick that the device has not kept the cards yet.
    await page.waitForTimeout(2500)
    await context.setOffline(true)
    // FakePhone's route still answers for the page itself, so the application loads offline, and
    // the board has to come from what the device kept.
    page = await shell.start()
    await expect(page.getByText('You are offline')).toBeVisible()
    await openBoard(page)
    expect(shell.isCovered).toBe(false)
    await context.setOffline(false)

    await button(page, 'Menu').tap()
    await page.getByRole('button', { name: 'Ada Moreau' }).tap()
    await button(page, 'Logout').tap()
    await expect(button(page, 'Anmelden')).toBeVisible()
    expect(shell.secrets.size).toBe(0)
  })
}

test('a server that hangs does not leave the splash screen up', async ({ context }) => {
  const server = 'https://slow.example'
  // A handler that neither fulfils, continues nor aborts leaves the request pending, as a hanging
  // server would.
  await context.route(`${server}/**`, () => {})
  const shell = new FakePhone(context, 'Android', 'en')
  const page = await shell.start()
  // localStorage belongs to an origin, so a first start is needed to have a page there. The second
  // start then reads the address of the hanging server.
  await page.evaluate((server) => localStorage.setItem('morvaneBaseUrl', server), server)
  await shell.start()
  await expect.poll(() => shell.isCovered).toBe(false)
})

test('a browser that is too old gets a notice, which no splash screen covers', async ({ context }) => {
  await context.addInitScript(() => (CSS.supports = () => false))
  const shell = new FakePhone(context, 'Android', 'en')
  const page = await shell.start()
  await expect(page.locator('body')).toHaveText(/^Your browser is not fully compatible/)
  await expect.poll(() => shell.isCovered).toBe(false)
})
