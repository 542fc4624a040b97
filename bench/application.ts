import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium, type Browser, type BrowserContextOptions, type Page } from 'playwright'
import { build } from 'vite'
import { desk, enter, startSite, type Person } from '../e2e/site.ts'
import { findChromium } from '../scripts/chromium.mjs'
import { untilCalm } from './scrolling.ts'

export interface Application {
  browser: Browser
  /** Of the site, which also answers "/api/1.0" and "/test". */
  url: string
  openAs: (person: Person, route?: string, device?: BrowserContextOptions) => Promise<Page>
  /** The board of 5,000 cards, once they are loaded, drawn and kept on the device. */
  openCatalogue: () => Promise<Page>
}

/** The folder of the built application: the one that `BENCH_BUILD` names, or a fresh one. */
export async function withBuild<Result>(use: (folder: string) => Result | Promise<Result>): Promise<Result> {
  if (process.env.BENCH_BUILD) return use(process.env.BENCH_BUILD)
  const folder = await mkdtemp(join(tmpdir(), 'morvane-'))
  try {
    await build({ logLevel: 'error', build: { outDir: folder, emptyOutDir: true } })
    return await use(folder)
  } finally {
    await rm(folder, { recursive: true })
  }
}

/** The built application with a server and a browser of its own. */
export const withApplication = (use: (application: Application) => Promise<void>): Promise<void> =>
  withBuild(async (folder) => {
    const site = await startSite(folder)
    const browser = await chromium.launch({ executablePath: await findChromium() })
    const openAs: Application['openAs'] = async (person, route, device = desk) =>
      enter(await browser.newPage({ ...device, baseURL: site.url }), person, route)
    async function openCatalogue(): Promise<Page> {
      const page = await openAs('ada', '/p/parts-catalogue')
      await page.getByText('Shelf 30').waitFor({ state: 'attached' })
      await untilCalm(browser, page)
      return page
    }
    try {
      await use({ browser, url: site.url, openAs, openCatalogue })
    } finally {
      await browser.close()
      await site.close()
    }
  })
