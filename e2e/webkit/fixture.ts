/*
 * Gives the shared tests a page that drives WebKit instead, opened afresh for each test.
 */
import { writeFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { test as base } from '../fixture'
import { openWebKit } from './driver'
import { WebKitPage } from './page'

export const test = base.extend({
  page: async ({ baseURL, request }, use, info) => {
    const { ask, close } = await openWebKit()
    await use(new WebKitPage(ask, baseURL!, request) as unknown as Page)
    // The picture must be taken before `close`, which ends the driver that answers for it.
    if (info.status !== info.expectedStatus) {
      const picture = await ask<string>('/screenshot')
      await writeFile(info.outputPath('screenshot.png'), picture, 'base64')
    }
    close()
  },
  // eslint-disable-next-line no-empty-pattern -- nothing of Chromium is to start
  pageErrors: ({}, use) => use([]),
})
