import type { Browser, Page } from 'playwright'
import { workDuring } from './frames.ts'

/** Two frames of a usual screen: whatever takes longer is seen as a jerk. */
const LIMIT = 32

export async function untilCalm(browser: Browser, page: Page): Promise<void> {
  while ((await workDuring(browser, page, () => page.waitForTimeout(1500))).longest > 10);
}

export function scrolling(browser: Browser, page: Page) {
  async function wheel(x: number, y: number): Promise<void> {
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
  return { wheel, smooth }
}
