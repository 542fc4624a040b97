/*
 * Applies three filters by turns to the board of 5,000 cards and holds the best time of each
 * against a fixed limit. The script evaluated in the page offers `filterBy`, which listens to the
 * search before it sets the filter, so that it cannot miss the answer.
 */
import { withApplication } from './application.ts'
import { compare } from './compare.ts'

const LIMIT = 100

/** Runs in the page: `filterBy` answers the time from the server's answer to the frame that shows it. */
const prepare = `morvane.plugin('bench').run(({ boardContext }) => {
  const painted = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)))
  const shown = () => [...document.querySelectorAll('.card-tile')].map((tile) => tile.textContent).join()
  window.filterBy = async (query) => {
    const before = shown()
    performance.clearResourceTimings()
    const search = boardContext.getSearch()
    await new Promise((answered) => {
      const off = search.on(() => (off(), answered()), false)
      boardContext.filter(query)
    })
    await painted()
    const end = performance.now()
    if (shown() === before) throw new Error('The board shows the same cards for ' + query)
    const request = performance.getEntriesByType('resource').findLast(({ name }) => name.includes('only_ids'))
    return end - request.responseEnd
  }
}) && undefined`

/**
 * Each has to show other cards than the one before it, and the first other cards than the last, or
 * `filterBy` throws.
 */
const filters = {
  'most of the cards': 'not Hinge',
  'a few cards': 'Hinge brass',
  'one column': '#{Shelf 02}',
}

await withApplication(async ({ openCatalogue }) => {
  const page = await openCatalogue()
  await page.evaluate(prepare)

  const best = new Map<string, number>()
  for (let run = 0; run < 8; run++) {
    for (const [what, query] of Object.entries(filters)) {
      // `JSON.stringify` turns the query into a quoted literal for the script.
      const time = await page.evaluate<number>(`filterBy(${JSON.stringify(query)})`)
      best.set(what, Math.min(best.get(what) ?? Infinity, time))
      await page.waitForTimeout(600)
    }
  }
  console.log('5,000 cards: from the answer to a filter until it is on screen, beside the time allowed')
  // The limit takes the place of a second time: 80 ms gives a ratio of 0.80 and passes.
  for (const [what, time] of best) compare(what, [time, LIMIT], 1)
})
