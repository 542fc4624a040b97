import type { Browser, Page } from 'playwright'
import { phone } from '../e2e/site.ts'
import type { Card } from '../src/services/records.ts'
import { withApplication } from './application.ts'
import { compare } from './compare.ts'
import { workDuring } from './frames.ts'

/** In proportion to a pause of 100 ms: from there on people notice. */
const limits = [
  ['opening it for the first time', 1],
  ['somebody else renames a card', 0.5],
  ['opening it from the saved copy, and loading it again', 1],
] as const

/**
 * Runs in the page: tasks as long as that pause. What a phone does in 100 ms is measured beside the board, as machines
 * differ, and one that others use as well is now fast and now slow.
 */
const pause = `(async () => {
  for (let task = 0; task < 5; task++) {
    for (let turn = 0; turn < 75; turn++) {
      const cards = Array.from({ length: 1000 }, (_, id) => ({ id, title: 'Card ' + id, groups: [{ id: id % 30 }] }))
      JSON.parse(JSON.stringify(cards)).sort((a, b) => b.id - a.id)
    }
    await new Promise((resolve) => setTimeout(resolve))
  }
})()`

/** The longest task of a pause, and of each of these on a device that holds nothing yet. */
async function run(browser: Browser, page: Page): Promise<number[]> {
  const devTools = await page.context().newCDPSession(page)
  const slowDown = (rate: number) => devTools.send('Emulation.setCPUThrottlingRate', { rate })
  const go = (route: string) => page.evaluate(`location.hash = '${route}'`)
  const wait = () => page.waitForTimeout(2500)

  /** From `act` on, until the page has loaded, drawn and saved all that follows from it. */
  async function longestTask(act: () => Promise<unknown>): Promise<number> {
    await slowDown(4)
    let work = await workDuring(browser, page, () => act().then(wait))
    let { longest } = work
    while (work.total > 50) {
      work = await workDuring(browser, page, wait)
      longest = Math.max(longest, work.longest)
    }
    await slowDown(1)
    return longest
  }

  const login = await page.request.post('/test/token', { data: { user: 'ada' } })
  const headers = { Authorization: `Bearer ${((await login.json()) as { token: string }).token}` }
  const list = await page.request.get('/api/1.0/projects/parts-catalogue/cards', { headers })
  const card = ((await list.json()) as Card[]).find(({ parent_id }) => parent_id !== null)!
  const title = `${card.title}!`
  const shown = (text: string) => page.getByText(text, { exact: true }).waitFor()

  const noticed = await longestTask(() => page.evaluate(pause))
  const first = await longestTask(() => go('/p/parts-catalogue'))
  await shown(card.title)
  const change = await longestTask(() =>
    page.request.put(`/api/1.0/cards/${card.id}`, { headers, data: { title } }),
  )
  await shown(title)
  await go('/dashboard').then(wait)
  const again = await longestTask(() => go('/p/parts-catalogue'))
  await shown(title)
  await page.close()
  return [noticed, first, change, again]
}

await withApplication(async ({ browser, openAs }) => {
  // The best of three times: what else the machine does only ever makes tasks longer.
  const runs: number[][] = []
  while (runs.length < 3) runs.push(await run(browser, await openAs('ada', '/dashboard', phone)))

  const [noticed, ...best] = runs[0].map((_, index) => Math.min(...runs.map((times) => times[index])))
  console.log('the longest task of a board with 5,000 cards, on a phone, beside a pause of 100 ms there')
  limits.forEach(([what, limit], index) => compare(what, [best[index], noticed], limit))
})
