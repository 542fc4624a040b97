/*
 * Runs axe-core inside the page under test and turns what it finds into plain strings there, which
 * pass easily from the browser to the test.
 */
import type { Page } from '@playwright/test'
import axe from 'axe-core'

/** What axe-core finds serious or critical, one line for each element. */
export async function barriers(page: Page): Promise<string[]> {
  // A document that already has the script is not given it twice; the closing `0` replaces the
  // script's own result.
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(`${axe.source};0`)
  return page.evaluate(async () => {
    const checker = (window as unknown as { axe: typeof axe }).axe
    const { violations } = await checker.run({ resultTypes: ['violations'], preload: false })
    return violations
      .filter(({ impact }) => impact === 'serious' || impact === 'critical')
      .flatMap(({ id, nodes }) => nodes.map((node) => `${id}: ${node.html} ${node.failureSummary}`))
  })
}
