import type { Browser, Page } from 'playwright'
import { phone } from '../e2e/site.ts'
import type { Card } from '../src/services/records.ts'
import { withApplication } from './application.ts'
import { workDuring } from './frames.ts'

const limits = [
  ['opening it for the first time', 100],
  ['somebody else renames a card', 50],
  ['opening it from the saved copy, and loading it again', 100],
] as const

/** The longest task of each of these, on a device that holds nothing yet. */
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
  return [first, change, again]
}

await withApplication(async ({ browser, openAs }) => {
  // The best of three times: what else the machine does only ever makes tasks longer.
  const runs: number[][] = []
  while (runs.length < 3) runs.push(await run(browser, await openAs('ada', '/dashboard', phone)))

  console.log('the longest task of a board with 5,000 cards, on a phone four times slower than this machine')
  limits.forEach(([what, limit], index) => {
    const longest = Math.min(...runs.map((times) => times[index]))
    if (longest > limit) process.exitCode = 1
    const verdict = longest <= limit ? 'ok' : 'TOO SLOW'
    console.log(`${what.padEnd(58)}${`${longest.toFixed(1)} ms`.padStart(12)} (at most ${limit}) ${verdict}`)
  })
})
