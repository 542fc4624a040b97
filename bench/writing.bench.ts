/*
 * Builds and serves the page in `bench/writing`, types into a text of 5,000 words in each of two
 * editors, and compares the longest task with a frame of 16 ms. Each editor gets a page of its
 * own, and the browser, the server and the temporary folder are given up at the end.
 */
import { chromium } from 'playwright'
import { build, preview } from 'vite'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { findChromium } from '../scripts/chromium.mjs'
import { compare } from './compare.ts'
import { workDuring } from './frames.ts'

/** Typing in a text of 5,000 words, with drafts: no key may cost a frame. */
const outDir = await mkdtemp(join(tmpdir(), 'morvane-'))
const config = { root: 'bench/writing', configFile: 'vite.config.ts', logLevel: 'error' } as const
await build({ ...config, build: { outDir, emptyOutDir: true } })
/**
 * Needs the same `outDir` as the build, or it would serve another folder.
 */
const site = await preview({ ...config, build: { outDir }, preview: { port: 0, strictPort: false } })
const browser = await chromium.launch({ executablePath: await findChromium() })

async function longestFrame(editor: string): Promise<number> {
  const page = await browser.newPage({ viewport: { width: 1280, height: 800 } })
  await page.goto(`${site.resolvedUrls!.local[0]}?words=5000&editor=${editor}`)
  await page.getByRole('textbox').click()
  // The 36 keys take about a second, and the line break among them tests Enter too.
  const type = () => page.keyboard.type('And the captions too.\nAsk the shop. ', { delay: 30 })
  let least = Infinity
  for (let run = 0; run < 3; run++) least = Math.min(least, (await workDuring(browser, page, type)).longest)
  await page.close()
  return least
}

for (const editor of ['richText', 'markdown']) {
  compare(`longest task typing in 5,000 words (${editor}), a frame`, [await longestFrame(editor), 16], 1)
}
await browser.close()
await site.close()
await rm(outDir, { recursive: true })
