/*
 * Fills an organization with 300 workspaces, then checks the longest task while home, the menu of
 * workspaces and the sidebar of teams are drawn. Each measurement waits until the page is calm and
 * traces one action. It starts from the page that the one before left, so their order matters.
 */
import { askThrough } from '../e2e/site.ts'
import { withApplication } from './application.ts'
import { compare } from './compare.ts'
import { workDuring } from './frames.ts'
import { untilCalm } from './scrolling.ts'

const TEAMS = 20
const PER_TEAM = 15
/** In milliseconds: from here on people notice. */
const PAUSE = 100

await withApplication(async ({ browser, openAs }) => {
  const page = await openAs('ada', '/account')
  const askAs = askThrough(page.request)
  const ask = (line: `${string} /${string}`, data?: object) => askAs<{ id: number }>('ada', line, data)

  const org = `organizations/${(await ask('GET /organizations/acme')).id}`
  for (let team = 1; team <= TEAMS; team++) {
    const { id: team_id } = await ask(`POST /${org}/teams`, { name: `Team ${team}` })
    const create = (_: unknown, index: number) =>
      ask(`POST /${org}/projects`, { title: `Work ${team}.${index + 1}`, team_id })
    // The 15 requests of a team go out together, but the next team waits for them.
    await Promise.all(Array.from({ length: PER_TEAM }, create))
  }
  // The page was opened before the workspaces existed.
  await page.reload()
  const rail = page.getByRole('navigation', { name: 'Workspaces' })
  const acme = rail.getByRole('link', { name: 'Acme' })
  await acme.waitFor()

  async function measure(what: string, act: () => Promise<unknown>, last: string) {
    await untilCalm(browser, page)
    const { longest } = await workDuring(browser, page, async () => {
      await act()
      // `last` selects something that the action has to bring into the document; it need not be in
      // sight, so attached is enough.
      await page.locator(last).first().waitFor({ state: 'attached' })
      // What the page still does just after that element appears counts as well.
      await page.waitForTimeout(300)
    })
    compare(`${what}: the longest task`, [longest, PAUSE], 1)
  }

  console.log(`${TEAMS * PER_TEAM} workspaces in ${TEAMS} teams`)
  await measure(
    'home',
    () => rail.getByRole('link', { name: 'Home' }).click(),
    '.project-tile:has-text("Work 9.9")',
  )
  // On a reload, leaving the page would count, too.
  const home = page.url()
  await page.goto('about:blank')
  await measure('the start at home', () => page.goto(home), '.project-tile:has-text("Work 9.9")')
  await measure('the menu of all', () => acme.hover(), '.drop :text("Work 1.1")')
  // These two clicks only open the way to the list of organizations and stay outside the
  // measurement.
  await rail.getByRole('button', { name: 'Ada Moreau' }).click()
  await page.getByText('Switch organization').click()
  await measure(
    'the sidebar of all teams',
    () => page.locator('.drop').getByRole('button', { name: 'Acme', exact: true }).click(),
    '.nav-sidebar-team[aria-label="Team 9"]',
  )
})
