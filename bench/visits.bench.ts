import type { Page } from 'playwright'
import { type Place, type Tour, tours } from '../e2e/everywhere/places.ts'
import { walk } from '../e2e/everywhere/walk.ts'
import { type AskAs, askThrough, desk } from '../e2e/site.ts'
import { type Application, withApplication } from './application.ts'

const ROUNDS = 5
/** What the last rounds may hold beyond the first. One small menu that each of them left behind would be more. */
const LIMITS = { nodes: 50, listeners: 10 }

/** The end of every round, so that nothing on the page is counted. */
const nothing: Place = { name: 'the empty screen', route: '/logout', shows: 'main.app:not(:has(*))' }

/** Some routes are made on the server, which would have more to show at each round. */
async function fixed(place: Place, askAs: AskAs): Promise<Place> {
  return { ...place, route: typeof place.route === 'string' ? place.route : await place.route(askAs) }
}

async function held(page: Page) {
  const client = await page.context().newCDPSession(page)
  await page.waitForTimeout(2000)
  await client.send('HeapProfiler.collectGarbage')
  const { nodes, jsEventListeners: listeners } = await client.send('Memory.getDOMCounters')
  await client.detach()
  // Code that is fetched ahead adds its links to the page.
  return { nodes: nodes - (await page.locator('head > *').count()), listeners }
}

/** What is held after each round through the places of one tour. */
async function roundsOf({ person, places }: Tour, { openAs }: Application) {
  const page = await openAs(person!, '/dashboard', { ...desk, reducedMotion: 'reduce' })
  const askAs = askThrough(page.request)
  const round: Place[] = []
  for (const place of [...places, nothing]) round.push(await fixed(place, askAs))

  const looks: (typeof LIMITS)[] = []
  for (let i = 0; i < ROUNDS; i++) {
    // Something may open under the mouse where it clicked last.
    await page.mouse.move(640, 799)
    await walk(page, { places: round, askAs, look: async () => {} })
    looks.push(await held(page))
  }
  await page.context().close()
  return looks
}

await withApplication(async (application) => {
  console.log(`what is held after the first and the last of ${ROUNDS} rounds`)
  // Strangers don't stay for long.
  const walked = Object.entries(tours).filter(([, { person }]) => person)
  // Nothing is timed here, so all go at once.
  const found = await Promise.all(
    walked.map(async ([title, tour]) => ({ title, looks: await roundsOf(tour, application) })),
  )
  for (const { title, looks } of found) {
    for (const what of ['nodes', 'listeners'] as const) {
      const counts = looks.map((look) => look[what])
      // The engine may keep or drop the last screen at any look. What is left behind only ever grows.
      const [before, after] = [Math.max(...counts.slice(0, 2)), Math.min(...counts.slice(-2))]
      const isLeft = after > before + LIMITS[what]
      if (isLeft) process.exitCode = 1
      const figures = [before, after].map((count) => String(count).padStart(12)).join('')
      console.log(`${`${title}: ${what}`.padEnd(58)}${figures} ${isLeft ? 'LEFT BEHIND' : 'ok'}`)
    }
  }
})
