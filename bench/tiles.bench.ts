/*
 * Measures what 5,000 card tiles cost beside the same markup as plain HTML, and what changing one
 * card costs beside showing them all. It builds the page in `bench/tiles` into a temporary folder,
 * serves it, and calls the page's `steps` by name from here.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from 'playwright'
import { build, preview } from 'vite'
import { compare } from './compare'
import type { Steps } from './tiles/page'

const RUNS = 12

const outDir = await mkdtemp(join(tmpdir(), 'tiles-'))
const site = {
  root: 'bench/tiles',
  configFile: 'vite.config.ts',
  logLevel: 'error',
  build: { outDir },
} as const
await build(site)
const server = await preview({ ...site, preview: { port: 0 } })
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM_PATH })
try {
  const tab = await browser.newPage({ viewport: { width: 1280, height: 800 } })
  const devtools = await tab.context().newCDPSession(tab)
  // Only the time in which the page really had a processor: other programs must not decide the result.
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' })
  // The metric counts seconds since the thread began, so only the difference of two readings, here
  // in milliseconds, says anything.
  const processorTime = async () => {
    const { metrics } = await devtools.send('Performance.getMetrics')
    return 1000 * metrics.find(({ name }) => name === 'ThreadTime')!.value
  }

  await tab.goto(server.resolvedUrls!.local[0])
  await tab.waitForFunction(() => 'steps' in window)
  const best: Partial<Record<keyof Steps, number>> = {}
  async function take(step: keyof Steps) {
    const start = await processorTime()
    await tab.evaluate((name) => (window as unknown as { steps: Steps }).steps[name](), step)
    best[step] = Math.min(best[step] ?? Infinity, (await processorTime()) - start)
  }
  for (let run = 0; run < RUNS; run++) {
    // The order matters: `changeCard` needs mounted tiles, and the first `clear` saves the markup
    // that `showHtml` puts in.
    for (const step of ['showTiles', 'changeCard', 'clear', 'showHtml', 'clear'] as const) await take(step)
  }
  compare('show 5000 tiles / the same as plain HTML', [best.showTiles!, best.showHtml!], 1.5)
  // If showing them takes 400 ms, the change may take 20.
  compare('change one of 5000 cards / show them', [best.changeCard!, best.showTiles!], 1 / 20)
} finally {
  await browser.close()
  await server.close()
  await rm(outDir, { recursive: true })
}
