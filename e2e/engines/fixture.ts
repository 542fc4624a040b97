/*
 * Decides on loading which browser runs the tests. Firefox is taken if E2E_ENGINE says so,
 * otherwise WebKit: through Playwright if that has one, else through a `DrivenPage` that is handed
 * over as `page`. `isMissing` tells that neither is there to start.
 */
import { writeFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { findWebKit } from '../../scripts/webkit.mjs'
import { test as base } from '../fixture'
import type { Browser } from './browser'
import { openFirefox } from './firefox'
import { DrivenPage } from './page'
import { openWebKit } from './webkit'

/** Another browser takes the place of the page that Playwright would open. */
const driving = (open: () => Promise<Browser>) =>
  base.extend({
    page: async ({ baseURL, request }, use, info) => {
      const { ask, close } = await open()
      const page = new DrivenPage(ask, baseURL!, request)
      // The rectangle set below includes the window's bars: if they take 85 pixels, 885 leaves the
      // page its 800.
      const bars = await page.evaluate(() => outerHeight - innerHeight)
      await ask('/window/rect', { width: 1280, height: 800 + bars })
      await use(page as unknown as Page)
      // Must come before `close`, while there is still a window to picture.
      if (info.status !== info.expectedStatus) {
        const picture = await ask<string>('/screenshot')
        await writeFile(info.outputPath('screenshot.png'), picture, 'base64')
      }
      await close()
    },
    // eslint-disable-next-line no-empty-pattern -- watching for them would start Chromium
    pageErrors: ({}, use) => use([]),
  })

const webkit = await findWebKit()
const inFirefox = process.env.E2E_ENGINE === 'firefox'

export const test = inFirefox
  ? driving(openFirefox)
  : webkit === 'playwright'
    ? base.extend({ browserName: 'webkit', launchOptions: {}, isFetchingAhead: true })
    : driving(openWebKit)
export const isMissing = !inFirefox && !webkit
