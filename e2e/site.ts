import { spawn } from 'node:child_process'
import { once } from 'node:events'
import type { IncomingMessage } from 'node:http'
import type { APIRequestContext, Page } from '@playwright/test'
import { preview } from 'vite'
import { type People, samplePassword } from '../server/sample/people.ts'

export type Person = keyof People

export type AskAs = <T = unknown>(
  person: Person,
  request: `${string} /${string}`,
  data?: object,
) => Promise<T>

export interface Site {
  url: string
  /** The server without the pages: for those that come from elsewhere. */
  serverUrl: string
  close: () => Promise<void>
}

export const desk = { viewport: { width: 1280, height: 800 } }
export const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true }

/** The folder that `vite build` has filled. */
export const builtPages = process.env.E2E_BUILD ?? 'dist'

/** The local server in a process of its own, on a free port. */
async function startServer() {
  const child = spawn(process.execPath, ['--import', 'tsx', 'server/main.ts', '--test-controls'], {
    env: { ...process.env, MORVANE_SERVER_PORT: '0' },
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  const stop = () => void child.kill()
  process.on('exit', stop)
  const [said] = (await Promise.race([once(child.stdout, 'data'), once(child, 'exit')])) as unknown[]
  const port = /127\.0\.0\.1:(\d+)/.exec(String(said))?.[1]
  if (!port) throw new Error('The local server did not start')
  return { port, stop }
}

/** Serves the built application in `folder`, with a local server that nobody else uses. */
export async function startSite(folder: string): Promise<Site> {
  const server = await startServer()
  process.env.MORVANE_SERVER_PORT = server.port
  const site = await preview({ build: { outDir: folder }, preview: { port: 0 }, logLevel: 'silent' })
  // It would pack every file anew for each fresh page.
  site.httpServer.prependListener(
    'request',
    ({ headers }: IncomingMessage) => delete headers['accept-encoding'],
  )
  return {
    url: new URL(site.resolvedUrls!.local[0]).origin,
    serverUrl: `http://127.0.0.1:${server.port}`,
    async close() {
      await site.close()
      server.stop()
    },
  }
}

export const askThrough =
  (request: APIRequestContext): AskAs =>
  async (user, line, data) => {
    const [method, path] = line.split(' ')
    const signedIn = await request.post('/test/token', { data: { user } })
    const { token } = (await signedIn.json()) as { token: string }
    const headers = { Authorization: `Bearer ${token}` }
    const answer = await request.fetch(`/api/1.0${path}`, { method, headers, data, failOnStatusCode: true })
    return answer.json() as Promise<never>
  }

/** Opens a route of the application as somebody who has signed in before. The page's context needs a `baseURL`. */
export async function enter(page: Page, person: Person, route = '/dashboard'): Promise<Page> {
  const answer = await page.request.post('/login?flow=web_access_token', {
    form: { login: person, password: samplePassword },
    maxRedirects: 0,
  })
  const token = answer.headers().location?.split('#access_token=')[1]
  if (!token) throw new Error(`${person} could not sign in`)
  // From a page of the application, the new address alone would load nothing.
  await page.goto('about:blank')
  const entering = await page.addInitScript((token) => {
    sessionStorage.setItem('accessToken', JSON.stringify({ token, server: location.origin }))
    // They know the sample workspaces, too: no guide opens beside the board.
    for (let id = 1; id <= 50; id++) localStorage.setItem(`firstTimeVisit:${id}`, 'false')
  }, token)
  await page.goto(`/#${route}`)
  await page.locator('main.app *').first().waitFor({ state: 'attached' })
  await entering.dispose()
  return page
}
