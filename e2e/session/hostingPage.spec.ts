/*
 * Checks what a page around the application can bring along: the configuration and the user as
 * globals, and a script that registers a plugin. The first two tests share a helper that sets the
 * globals before the application runs and records which of the two it still requests. They differ
 * in whether somebody is signed in already. The third rewrites the HTML of the start page on its
 * way to the browser.
 */
import type { Page } from '@playwright/test'
import { expect, test, type AskAs } from '../fixture'

/** Lets the page bring Ada and the configuration, and answers what it still asks the server for. */
async function preloadAda(page: Page, askAs: AskAs): Promise<string[]> {
  const globals = {
    MORVANE_CONFIG: await askAs('ada', 'GET /config'),
    CURRENT_USER: await askAs('ada', 'GET /me'),
  }
  // An init script runs before the page's own scripts at each load, so the globals are there on a
  // first visit as well as after a reload. UserVoice starts as an empty list, in which the test
  // later finds the commands.
  await page.addInitScript((globals) => Object.assign(window, globals, { UserVoice: [] }), globals)
  const asked: string[] = []
  // The match holds the whole text and then the group, so slice(1) leaves 'me' for an address
  // ending in /api/1.0/me, and other addresses add nothing. The caller holds this same array,
  // which goes on filling after the return.
  page.on('request', (request) =>
    asked.push(...(/\/api\/1\.0\/(config|me)$/.exec(request.url())?.slice(1) ?? [])),
  )
  return asked
}

test('a page that brings the configuration and the user starts without asking for them', async ({
  page,
  askAs,
}) => {
  const asked = await preloadAda(page, askAs)
  await page.goto('/login?next=/')
  await page.getByRole('button', { name: 'Ada Moreau' }).click()

  await expect(page.getByRole('heading', { name: 'Acme', exact: true })).toBeVisible()
  expect(asked).toEqual([])
  expect(await page.evaluate('UserVoice')).toEqual([['identify', { email: expect.stringContaining('ada') }]])
})

test('the holder of a token is not taken for the user whom the page brings', async ({
  page,
  askAs,
  signInAs,
}) => {
  // Ben signs in before the globals of Ada are set, so the reload meets both his session and her
  // data.
  await signInAs('ben')
  const asked = await preloadAda(page, askAs)
  await page.reload()

  await expect(page.getByRole('button', { name: 'Ben Okafor' })).toBeVisible()
  // The user is asked for again, but the configuration isn't: it doesn't depend on who is signed
  // in here.
  expect(asked).toEqual(['me'])
})

test('a script behind the application’s own adds a panel that follows its own changes', async ({
  page,
  signInAs,
}) => {
  const script = `
    morvane
      .plugin('counting')
      .projectSettingsPanel('counter', { title: 'Counter', component: 'counter-panel' })
      .directive('counter-panel', async () => ({ default: { controller: 'counterController' } }))
      .controller('counterController', ({ h, ref }) => {
        const count = ref(0)
        return () => h('button', { onClick: () => count.value++ }, 'Counted to ' + count.value)
      })`
  // Fetches the real page and adds the script just before the end of the body. Module scripts run
  // in document order, after parsing, so this one follows those that stand above it.
  await page.route('/', async (route) => {
    const answer = await route.fetch()
    const body = (await answer.text()).replace('</body>', `<script type="module">${script}</script></body>`)
    await route.fulfill({ response: answer, body })
  })
  await signInAs('ada', '/p/spring-launch#settings')
  await page.getByRole('button', { name: 'Counter' }).click()
  await page.getByRole('button', { name: 'Counted to 0' }).click()
  // The label changes without a reload, which shows that the ref given to the controller drives
  // the rendering.
  await expect(page.getByRole('button', { name: 'Counted to 1' })).toBeVisible()
})
