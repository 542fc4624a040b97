import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from 'playwright'
import { build, preview } from 'vite'
import { compare } from './compare'

const outDir = await mkdtemp(join(tmpdir(), 'tiles-'))
const page = { root: 'bench/tiles', configFile: 'vite.config.ts', logLevel: 'error', build: { outDir } } as const
await build(page)
const server = await preview({ ...page, preview: { port: 0 } })
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM_PATH })
try {
  const tab = await browser.newPage({ viewport: { width: 1280, height: 800 } })
  await tab.goto(server.resolvedUrls!.local[0])
  await tab.waitForFunction(() => 'measure' in window)
  const { tiles, html, change } = await tab.evaluate(() => window.measure())
  compare('show 5000 tiles / the same as plain HTML', [tiles, html], 1.5)
  compare('change one of 5000 cards / show them', [change, tiles], 1 / 100)
} finally {
  await browser.close()
  await server.close()
  await rm(outDir, { recursive: true })
}
