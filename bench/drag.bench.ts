import { chromium, type Page } from 'playwright'
import { createServer } from 'vite'
import { compare } from './compare.ts'
import { workDuring } from './frames.ts'

/** One drag across lists with 5,000 items and with 50: where the item lands must not be sought among all of them. */
const vite = await createServer({
  root: 'bench/drag',
  configFile: 'vite.config.ts',
  server: { port: 0, strictPort: false },
})
await vite.listen()
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM_PATH })

async function drag(page: Page): Promise<void> {
  await page.mouse.move(30, 15)
  await page.mouse.down()
  for (let x = 40; x < 1250; x += 10) await page.mouse.move(x, 20 + (x % 300))
  // Back to where it was, for the next run.
  await page.keyboard.press('Escape')
  await page.mouse.up()
}

async function cost(items: number): Promise<number> {
  const page = await browser.newPage({ viewport: { width: 1280, height: 800 } })
  await page.goto(`${vite.resolvedUrls!.local[0]}?items=${items}`)
  await page.getByText('Item 0', { exact: true }).waitFor()
  let least = Infinity
  for (let run = 0; run < 5; run++) {
    least = Math.min(least, (await workDuring(browser, page, () => drag(page))).total / 120)
  }
  await page.close()
  return least
}

compare('one frame of a drag across 5,000 items and across 50', [await cost(5000), await cost(50)], 2)
await browser.close()
await vite.close()
