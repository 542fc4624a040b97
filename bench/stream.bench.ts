/*
 * Measures how long a card blocks the page while it takes in and shows its stream, once with 20
 * entries and once with 2,000. The server's answer is held back and replaced by entries from
 * `streamOf`, and `begin` lets it through only when the rest of the card is drawn. One task over
 * the limit sets the exit code, but the remaining figures are still printed.
 */
import { withApplication } from './application.ts'
import { workDuring } from './frames.ts'
import { scrolling, untilCalm } from './scrolling.ts'

/** Longer than this, an answer to a click no longer feels immediate. */
const LIMIT = 100

/**
 * Even entries are activities and odd ones comments, an hour apart: 20 entries give ten of each.
 * Card, project and user come from a real entry, so that the made ones belong to the open card.
 */
function streamOf(length: number, { card_id, project_id, user }: Record<string, unknown>) {
  return Array.from({ length }, (_, index) => ({
    id: 1_000_000 + index,
    date: 1_700_000_000 + index * 3600,
    card_id,
    project_id,
    ...(index % 2
      ? { stream_type: 'comment', user, message: `Remark **${index}**, see #2 and ask @ben.\n\n- one\n- two` }
      : {
          stream_type: 'activity',
          actor: user,
          verb: 'UPDATE',
          message: '{actor} updated {object}',
          object: 'Cost',
        }),
  }))
}

await withApplication(async ({ browser, openAs }) => {
  for (const length of [20, 2000]) {
    const page = await openAs('ada', '/p/spring-launch#2')
    // The code of the card view has come by then.
    await page.locator('.stream-entry').first().waitFor()
    // Closes the card that the address opened, so that the click below asks for the stream again,
    // now through the route.
    await page.keyboard.press('Escape')
    let begin!: () => void
    const isMeasuring = new Promise<void>((resolve) => (begin = resolve))
    await page.route('**/stream', async (route) => {
      const items = (await (await route.fetch()).json()) as Record<string, unknown>[]
      // The card has been drawn by then, which is not the stream's work.
      await isMeasuring
      await route.fulfill({
        json: streamOf(
          length,
          items.find(({ user }) => user)!,
        ),
      })
    })
    await page.locator('.card-tile .title', { hasText: 'Product page for the Halo lamp' }).first().click()
    // Must come before `begin`, or drawing the card would count as work of the stream.
    await untilCalm(browser, page)

    async function measure(what: string, act: () => Promise<void>): Promise<void> {
      const { longest } = await workDuring(browser, page, () => act().then(() => page.waitForTimeout(500)))
      if (longest > LIMIT) process.exitCode = 1
      const verdict = longest <= LIMIT ? 'ok' : 'TOO SLOW'
      console.log(
        `${what.padEnd(58)}${`${longest.toFixed(1)} ms`.padStart(12)} (at most ${LIMIT}) ${verdict}`,
      )
    }

    console.log(`the longest frame of a card with ${length} entries`)
    const showAll = page.locator('.show-all')
    await measure('taking in the stream', async () => {
      begin()
      await page.getByText('Remark').first().waitFor()
    })
    await measure('showing all', () => showAll.click())
    if (length > 20) {
      const { smooth, wheel } = scrolling(browser, page)
      // Escape, with which each run ends, would close the card.
      await page.evaluate("addEventListener('keydown', (event) => event.stopImmediatePropagation(), true)")
      await page.mouse.move(800, 500)
      await smooth('scrolling', () => wheel(0, 120))
      // Fails if the card was closed on the way, as the scrolling would then have measured
      // something else.
      await page.locator('.card-view').waitFor({ timeout: 1000 })
    }
    await page.close()
  }
})
