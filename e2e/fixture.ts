import { test as base, type BrowserContext, type BrowserContextOptions, type Page } from '@playwright/test'
import { type AskAs, askThrough, builtPages, enter, type Person, type Site, startSite } from './site'

export { expect } from '@playwright/test'
export { type AskAs, phone } from './site'

interface Fixtures {
  /** Signs in on `page` without the sign-in window, and opens the route. */
  signInAs: (person: Person, route?: string) => Promise<Page>
  /** The same in a browser of its own: a colleague, or with `phone` a second device. */
  openAs: (person: Person, route?: string, device?: BrowserContextOptions) => Promise<Page>
  /** Asks the server as somebody who has no page open. Throws when it refuses. */
  askAs: AskAs
  /** Whether the pages fetch ahead what they may need without a connection. */
  isFetchingAhead: boolean
  /** What the pages threw and nobody caught. A journey that leaves anything in it fails. */
  pageErrors: Error[]
}

/** Fetching ahead takes an idle page hundreds of requests, and longer than most journeys: so no page has time for it. */
const keepBusy = (context: BrowserContext) =>
  context.addInitScript(() => {
    const whenIdle = window.requestIdleCallback.bind(window)
    window.requestIdleCallback = (task, options) => (options?.timeout ? whenIdle(task, options) : 0)
  })

const watch = (context: BrowserContext, errors: Error[]) =>
  context.on('weberror', (event) => errors.push(event.error()))

/** Each worker has a site and a server of its own; each journey begins with fresh data. */
export const test = base.extend<Fixtures & { freshData: void }, { site: Site }>({
  site: [
    // eslint-disable-next-line no-empty-pattern -- Playwright reads from the pattern what a fixture needs
    async ({}, use) => {
      const site = await startSite(builtPages)
      await use(site)
      await site.close()
    },
    { scope: 'worker', timeout: 90_000 },
  ],

  baseURL: ({ site }, use) => use(site.url),

  freshData: [
    async ({ request }, use) => {
      await request.post('/test/reset', { failOnStatusCode: true })
      await use()
    },
    { auto: true },
  ],

  pageErrors: [
    async ({ context }, use) => {
      const errors: Error[] = []
      watch(context, errors)
      await use(errors)
      base
        .expect(
          errors.map(({ stack, message }) => stack || message),
          'uncaught page errors',
        )
        .toEqual([])
    },
    { auto: true },
  ],

  isFetchingAhead: [false, { option: true }],

  context: async ({ context, isFetchingAhead }, use) => {
    if (!isFetchingAhead) await keepBusy(context)
    await use(context)
  },

  signInAs: ({ page }, use) => use((person, route) => enter(page, person, route)),

  openAs: async ({ browser, pageErrors, isFetchingAhead }, use) => {
    const contexts: BrowserContext[] = []
    await use(async (person, route, device) => {
      const context = watch(await browser.newContext(device), pageErrors)
      contexts.push(context)
      if (!isFetchingAhead) await keepBusy(context)
      return enter(await context.newPage(), person, route)
    })
    await Promise.all(contexts.map((context) => context.close()))
  },

  askAs: ({ request }, use) => use(askThrough(request)),
})
