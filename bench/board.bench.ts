import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { AddressInfo } from 'node:net'
import { chromium } from 'playwright'
import { build, preview } from 'vite'
import { createServer } from '../server/app.ts'
import { workDuring } from './frames.ts'

/** Two frames of a usual screen: whatever takes longer is seen as a jerk. */
const LIMIT = 32

const server = await createServer({ testControls: true })
await server.listen({ host: '127.0.0.1', port: 0 })
process.env.MORVANE_SERVER_PORT = String((server.server.address() as AddressInfo).port)
const outDir = await mkdtemp(join(tmpdir(), 'morvane-'))
await build({ build: { outDir }, logLevel: 'error' })
const site = await preview({ build: { outDir }, preview: { port: 0, strictPort: false }, logLevel: 'error' })

const browser = await chromium.launch({ executablePath: process.env.CHROMIUM_PATH })
const page = await browser.newPage({ viewport: { width: 1280, height: 800 } })
await page.goto(site.resolvedUrls!.local[0])
const window = page.waitForEvent('popup')
await page.getByRole('button', { name: 'Login' }).click()
await (await window).getByRole('button', { name: 'Ada Moreau' }).click()
await page.waitForURL(/dashboard/)
await page.evaluate("location.hash = '/p/parts-catalogue'")
await page.getByText('Shelf 30').waitFor({ state: 'attached' })
// The cards are still being loaded, drawn and kept on the device.
while ((await workDuring(browser, page, () => page.waitForTimeout(1500))).longest > 10);

const wheel = async (x: number, y: number) => {
  for (let step = 0; step < 60; step++) {
    await page.mouse.wheel(x, y)
    await page.waitForTimeout(16)
  }
}

/** The best of three times: what else the machine does only ever makes frames longer. */
async function smooth(what: string, act: () => Promise<void>): Promise<void> {
  let longest = Infinity
  for (let run = 0; run < 3; run++) {
    longest = Math.min(longest, (await workDuring(browser, page, act)).longest)
    await page.keyboard.press('Escape')
    await page.mouse.up()
  }
  if (longest > LIMIT) process.exitCode = 1
  const verdict = longest <= LIMIT ? 'ok' : 'TOO SLOW'
  console.log(`${what.padEnd(58)}${`${longest.toFixed(1)} ms`.padStart(12)} (at most ${LIMIT}) ${verdict}`)
}

console.log('the longest frame of a board with 5,000 cards in 30 columns')
await page.mouse.move(450, 400)
await smooth('scrolling a column', () => wheel(0, 50))
await smooth('scrolling the board', () => wheel(40, 0))
await smooth('dragging a card across the columns and to the edge', async () => {
  await page.mouse.move(450, 300)
  await page.mouse.down()
  await page.mouse.move(1000, 500, { steps: 60 })
  await page.mouse.move(300, 300, { steps: 60 })
  await page.mouse.move(1270, 400, { steps: 30 })
  await page.waitForTimeout(500)
})

await browser.close()
await site.close()
await server.close()
await rm(outDir, { recursive: true })
