/*
 * Makes one test of each tour and checks every stop that `walk` reports for accessibility barriers
 * and open alert dialogs. The source of axe-core is added before the first navigation, so each
 * document the page loads has the checker that `barriers` calls.
 */
import type { Page } from '@playwright/test'
import axe from 'axe-core'
import { expect, test } from './fixture'
import { tours, walk } from './places'

/** What axe-core finds serious or critical, one line for each element. */
const barriers = (page: Page) =>
  page.evaluate(async () => {
    const checker = (window as unknown as { axe: typeof axe }).axe
    const { violations } = await checker.run({ resultTypes: ['violations'], preload: false })
    return violations
      .filter(({ impact }) => impact === 'serious' || impact === 'critical')
      .flatMap(({ id, nodes }) => nodes.map((node) => `${id}: ${node.html} ${node.failureSummary}`))
  })

for (const [title, { person, places }] of Object.entries(tours)) {
  test(`no error and no barrier in ${title}`, async ({ page, signInAs, askAs }) => {
    await page.addInitScript(axe.source)
    if (person) await signInAs(person)
    await walk(page, {
      places,
      askAs,
      async look(name) {
        // Soft expectations let the walk go on, so one run reports the failures of all stops by
        // name.
        expect.soft(await barriers(page), name).toEqual([])
        expect.soft(await page.getByRole('alertdialog').allTextContents(), name).toEqual([])
      },
    })
  })
}
