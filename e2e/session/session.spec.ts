/*
 * Follows a session through its whole life: signing in and out, running out, losing the
 * connection, and starting under bad conditions such as a broken local storage or a blocked popup.
 * Each test begins on the home screen, which the shared sign-in helper needs for its Login button.
 * Several tests let Nora follow Ada on the same device and check that Ada's workspaces are gone. A
 * helper reads the offline database directly, so the tests can wait until something is stored
 * before they cut the connection or change the user.
 */
import type { Page } from '@playwright/test'
import { expect, test } from '../fixture'
import { signIn } from './signIn'

test.beforeEach(({ page }) => page.goto('/'))

test('one person after another signs in on the same device', async ({ page, request }) => {
  // Waits from before the click, so the popup can't be missed. It is then closed without signing
  // in, and the home screen must still offer the login.
  const window = page.waitForEvent('popup')
  await page.getByRole('button', { name: 'Login' }).click()
  await (await window).close()
  await expect(page.getByRole('button', { name: 'Login' })).toBeVisible()

  await signIn(page, 'Ada Moreau')
  await expect(page).toHaveURL(/#\/dashboard$/)
  await expect(page.getByRole('heading', { name: 'Acme', exact: true })).toBeVisible()
  await page.reload()
  await page.getByRole('button', { name: 'Ada Moreau' }).click()
  await page.getByRole('button', { name: 'Logout' }).click()

  await signIn(page, 'Nora Lund')
  await expect(page.getByRole('heading', { name: 'Harbour Press' })).toBeVisible()
  // Nora's heading alone wouldn't show that Ada's data are gone.
  await expect(page.getByRole('heading', { name: 'Acme', exact: true })).toBeHidden()

  // As after "log out of all devices".
  await request.post('/test/push', { data: { user: 'nora', event: 'logout' } })
  await expect(page.getByRole('button', { name: 'Login' })).toBeVisible()
})

/** Whether a text stands anywhere in the offline database. */
const isSaved = (page: Page, text: string): Promise<boolean> =>
  page.evaluate(
    (text) =>
      new Promise((resolve) => {
        // Names no version, so the database opens at the one it already has. The application must
        // have created it first, as the store has to exist.
        indexedDB.open('StoreV1').onsuccess = (opened) => {
          const database = (opened.target as IDBOpenDBRequest).result
          database.transaction('records').objectStore('records').getAll().onsuccess = (read) => {
            // An open connection would hold up the application if it wanted to delete or upgrade
            // the database.
            database.close()
            // Searches the records as one JSON string, so a match may lie in whichever field. A
            // text with quotation marks would be escaped there and not be found.
            resolve(JSON.stringify((read.target as IDBRequest).result).includes(text))
          }
        }
      }),
    text,
  )

test('a session that ran out leaves nothing for somebody else', async ({ page, request }) => {
  await signIn(page, 'Ada Moreau')
  // Makes sure that the text was stored at all. Without this, its absence at the end would prove
  // nothing.
  await expect.poll(() => isSaved(page, 'Spring launch')).toBe(true)

  await request.delete('/test/token', { data: { user: 'ada' } })
  // Nobody clicks on Login this time: the reload itself opens the window, so the wait has to come
  // before it.
  const window = page.waitForEvent('popup')
  await page.reload()
  await (await window).getByRole('button', { name: 'Nora Lund' }).click()
  await expect(page.getByRole('heading', { name: 'Harbour Press' })).toBeVisible()
  // Waits until Nora's data are stored. Only then does a single look for Ada's tell something.
  await expect.poll(() => isSaved(page, 'Editorial calendar')).toBe(true)
  expect(await isSaved(page, 'Spring launch')).toBe(false)
})

test('a lost connection is shown, and what was loaded before can be read without one', async ({
  page,
  context,
  request,
}) => {
  await signIn(page, 'Ada Moreau')
  const acme = page.getByRole('heading', { name: 'Acme', exact: true })
  await expect(acme).toBeVisible()

  const banner = page.getByText('You are offline, some features may be disabled')
  // A short gap, in which an answer still comes, is none.
  await page.evaluate(() => dispatchEvent(new Event('offline')))
  const answer = page.waitForResponse(/\/notifications$/)
  // The push makes the page fetch its notifications, and that answer arrives in the gap between
  // the two events.
  await request.post('/test/push', { data: { user: 'ada', event: 'notified' } })
  await (await answer).finished()
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await expect(banner).toBeHidden()

  // This time the connection is really cut, and the banner has to appear.
  await context.setOffline(true)
  await expect(banner).toBeVisible()
  await context.setOffline(false)
  await expect(banner).toBeHidden()
  // Both names must be stored before the server is cut off, or the reload would have nothing to
  // show.
  for (const name of ['Acme', 'Spring launch']) await expect.poll(() => isSaved(page, name)).toBe(true)

  // On a phone, the files of the application lie on the device: only the server is out of reach.
  await context.route(/\/api\/1\.0\/|\/socket\.io\//, (route) => route.abort())
  await page.reload()
  await expect(acme).toBeVisible()
  // Changes the address from within the running page. The inbox wasn't loaded before, so it is
  // refused, and closing the message leads back to the dashboard.
  await page.evaluate(() => (location.hash = '/inbox'))
  await expect(page.getByRole('alertdialog')).toContainText('Not available while offline')
  await page.keyboard.press('Escape')
  await expect(page).toHaveURL(/#\/dashboard$/)
})

test('all tabs follow a sign-in and a sign-out', async ({ page, context }) => {
  // Pages of one context share cookies and storage, as tabs of one browser do. This one is open
  // before the sign-in and is never reloaded.
  const second = await context.newPage()
  await second.goto('/')
  await expect(second.getByRole('button', { name: 'Login' })).toBeVisible()
  await signIn(page, 'Ada Moreau')
  await expect(second.getByRole('heading', { name: 'Acme', exact: true })).toBeVisible()

  await page.getByRole('button', { name: 'Ada Moreau' }).click()
  await page.getByRole('button', { name: 'Logout' }).click()
  await expect(second.getByRole('button', { name: 'Login' })).toBeVisible()
  await signIn(second, 'Nora Lund')
  await expect(page.getByRole('heading', { name: 'Harbour Press' })).toBeVisible()
  await expect(page.getByRole('heading', { name: 'Acme', exact: true })).toBeHidden()
})

/**
 * The keys complete the titles of the tests. The functions run inside the browser before the
 * application does, so they can use browser globals but nothing from this module.
 */
const brokenStorage = {
  'is full': () => {
    // Replaced on the prototype, so session storage fails to write as well.
    Storage.prototype.setItem = () => {
      throw new DOMException('No room', 'QuotaExceededError')
    }
  },
  'is denied': () =>
    void Object.defineProperty(window, 'localStorage', {
      // Throws as soon as the property is read, before a method of the storage could be called.
      get() {
        throw new DOMException('Denied', 'SecurityError')
      },
    }),
  'holds garbage': () => void (Storage.prototype.getItem = (key) => (key === 'accessToken' ? null : '{"a')),
}

for (const [trouble, cause] of Object.entries(brokenStorage)) {
  test(`a board opens when the local storage ${trouble}`, async ({ page }) => {
    await page.addInitScript(cause)
    // An init script takes effect at the next load, and the home page was loaded before it was
    // added.
    await page.reload()
    await signIn(page, 'Ada Moreau')
    await page.goto('/#/p/spring-launch')
    // Going to the board changed just the hash. The reload makes the application start there, with
    // the storage still broken.
    await page.reload()
    await expect(page.getByRole('article', { name: 'Lend lamps to libraries?' })).toBeVisible()
  })
}

for (const [link, shows] of [
  ['/o/acme/members', '10 members'],
  ['/p/spring-launch', 'Lend lamps to libraries?'],
]) {
  test(`a sign-in leads back to ${link}, also when the browser blocks its first window`, async ({ page }) => {
    await page.evaluate((hash) => {
      const open = window.open.bind(window)
      // The first call puts the real function back and returns null, as a browser does that blocks
      // a popup. The next call opens a window again.
      window.open = () => ((window.open = open), null)
      location.hash = hash
      // Waits until the application has tried to open its window and gone back to the home screen.
      // Clicking earlier could come before the blocked attempt.
      return new Promise((left) =>
        setInterval(() => window.open === open && location.hash === '#/' && left(0)),
      )
    }, link)
    const signInWindow = page.waitForEvent('popup')
    await page.getByRole('button', { name: 'Login' }).click()
    await (await signInWindow).getByRole('button', { name: 'Ada Moreau' }).click()
    await expect(page.getByText(shows)).toBeVisible()
  })
}

for (const first of ['/', '/dashboard']) {
  test(`an address given while ${first} is still starting is the one that opens`, async ({ page }) => {
    await signIn(page, 'Ada Moreau')
    // Leaves the application, so that the next address is a full start and not just a change of
    // hash.
    await page.goto('about:blank')
    await page.route('**/api/1.0/me', async (route) => {
      // The address changes while the request for the user is held back, which is in the middle of
      // the start. That later address has to win over the one that the page was opened with.
      await page.evaluate(() => void (location.hash = '/o/acme/members'))
      await route.continue()
    })
    await page.goto(`/#${first}`)
    await expect(page.getByText('10 members')).toBeVisible()
  })
}

test('a custom server can be chosen and left again, also when it was never reached', async ({ page }) => {
  await page.getByRole('button', { name: 'Use custom domain' }).click()
  await page.getByLabel('Enter custom domain').fill('https://work.example.com/')
  await page.getByRole('button', { name: 'Save' }).click()
  await page.goto('/#/dashboard')
  await page.getByRole('alertdialog').getByRole('button', { name: 'Use another domain' }).click()
  // The application couldn't reach the server, but the home screen still names it, so the choice
  // was kept and can be undone.
  await expect(page.getByRole('heading', { name: 'https://work.example.com/' })).toBeVisible()

  await page.getByRole('button', { name: 'Use another domain' }).click()
  await page.getByRole('button', { name: 'Reset' }).click()
  // Signing in works only when the application talks to its own server again, so this also proves
  // the reset.
  await signIn(page, 'Ben Okafor')
})

test('the news come as soon as new terms of use are accepted', async ({ page, request, signInAs }) => {
  const app_params = { release_notes_version_read: '8.12.0' }
  // Set before Lena signs in, so the application finds the older version in her data when it
  // starts.
  await request.post('/test/user', { data: { user: 'lena', app_params } })
  await signInAs('lena')
  await page.getByRole('button', { name: 'Accept' }).click()
  await expect(page.getByRole('dialog', { name: 'Welcome to Morvane' })).toBeVisible()
})

test('a page that starts where a sign-out has ended is not blank', async ({ page }) => {
  await page.goto('/#/logout')
  // The page was already loaded, so the address above changed only the hash. The reload starts the
  // application wherever the sign-out has left it.
  await page.reload()
  await expect(page.getByRole('button', { name: 'Login' })).toBeVisible()
})

test('a page whose version the server no longer has gives way to the new one', async ({ page, signInAs }) => {
  let isOld = true
  await page.route('**/assets/*', (route) => {
    const request = route.request()
    const isLookingForItself = request.resourceType() === 'fetch'
    // While the page is old, a request for InboxPage gets a 404 and isOld stays true. A request
    // made by fetch gets a 404 too, but sets isOld to false, and from then on everything passes.
    // Other assets are let through from the beginning.
    if (!isOld || !(isLookingForItself || request.url().includes('InboxPage'))) return route.fallback()
    // The old page asks this last. What comes next is the new one.
    isOld = !isLookingForItself
    return route.fulfill({ status: 404 })
  })
  await signInAs('ada', '/dashboard')
  const inbox = page.getByRole('link', { name: 'Inbox' })
  await inbox.click()
  // Begins before the click, because "Try again" loads the whole page anew. The address must
  // survive that load and lead to the inbox.
  const loaded = page.waitForEvent('load')
  await page.getByRole('button', { name: 'Try again' }).click()
  await loaded
  await expect(page).toHaveURL(/#\/inbox$/)
})
