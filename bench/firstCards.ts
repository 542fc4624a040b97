import type { Page } from 'playwright'

/** For scripts that run in the page: `await untilPainted(selector)` ends with the first frame that shows such an element. */
export const untilPainted = `async (selector) => {
  do await new Promise((done) => requestAnimationFrame(() => setTimeout(done)))
  while (!document.querySelector(selector))
}`

/** The page's own `show(mode)` answers the time to the first cards of that mode. */
export function firstCards<Mode extends string>(page: Page) {
  const show = (mode: Mode) => page.evaluate<number>(`show('${mode}')`)

  /** The best time of each mode, when they are shown in this order that many times. */
  async function bestOf(runs: number, order: readonly Mode[]): Promise<Record<Mode, number>> {
    const best = {} as Record<Mode, number>
    for (let run = 0; run < runs; run++) {
      for (const mode of order) {
        best[mode] = Math.min(best[mode] ?? Infinity, await show(mode))
        await page.waitForTimeout(600)
      }
    }
    return best
  }
  return { show, bestOf }
}
