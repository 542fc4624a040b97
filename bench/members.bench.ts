/*
 * Measures how soon the member list of an organization follows its filter. A route handler
 * supplies 1,000 made-up members, and the page scrolls through the list so that more tiles are
 * drawn before `filterBy` is set up. Three filters then run by turns, and the best time of each is
 * held against the limit.
 */
import type { OrgMember } from '../src/services/records.ts'
import { withApplication } from './application.ts'
import { compare } from './compare.ts'

/**
 * In milliseconds.
 */
const LIMIT = 50

const surnames = ['Alder', 'Birch', 'Cedar', 'Elm', 'Hazel', 'Larch', 'Maple', 'Rowan']
/**
 * The surnames repeat every eight members: "Rowan" falls to n = 7, 15 and so on, 125 in all, and
 * 995 % 8 = 3 makes "Elm 995".
 */
const members = Array.from({ length: 1000 }, (_, n): OrgMember => {
  const id = 10_000 + n
  const user = {
    id,
    username: `user${n}`,
    display_name: `${surnames[n % 8]} ${n}`,
    avatar: '/static/img/guest-avatar.png',
  }
  const teams = [{ id: 1 + (n % 2), name: 'Team', perm: 1 }]
  return { id, user, permission: n % 3, teams, is_observer: false, is_org_admin: false }
})

/** Runs in the page: `filterBy` answers the time from a key to the frame that shows its result. */
const prepare = `window.filterBy = async (text) => {
  const field = document.querySelector('.org-members input')
  const shown = () => document.querySelector('.org-members ul').textContent
  const before = shown()
  const start = performance.now()
  field.value = text
  field.dispatchEvent(new Event('input'))
  await new Promise((done) => requestAnimationFrame(() => setTimeout(done)))
  const time = performance.now() - start
  if (shown() === before) throw new Error('The page shows the same members for ' + text)
  return time
}; undefined`

/**
 * The order matters: each filter has to change what the one before left, in the next round too, or
 * `filterBy` throws.
 */
const filters = { 'an eighth of them': 'rowan', 'one of them': 'elm 995', 'all again': '' }

await withApplication(async ({ openAs }) => {
  const page = await openAs('ada', '/o/acme')
  // Has to be in place before the click that opens the members.
  await page.route('**/organizations/*/members*', (route) => route.fulfill({ json: members }))
  await page.getByRole('link', { name: 'Members' }).click()
  await page.getByText('1010 members').waitFor()
  // More are drawn as the end of the list comes near.
  for (const place of [20, 40, 60]) await page.locator('.org-member-tile').nth(place).scrollIntoViewIfNeeded()
  // The loop above has moved the list along, so the field is brought back into view.
  await page.locator('.org-members input').scrollIntoViewIfNeeded()
  await page.evaluate(prepare)

  const best = new Map<string, number>()
  for (let run = 0; run < 8; run++) {
    for (const [what, text] of Object.entries(filters)) {
      const time = await page.evaluate<number>(`filterBy(${JSON.stringify(text)})`)
      best.set(what, Math.min(best.get(what) ?? Infinity, time))
    }
  }
  console.log(
    '1,000 members: from a key in the filter until the result is on screen, beside the time allowed',
  )
  for (const [what, time] of best) compare(what, [time, LIMIT], 1)
})
