/*
 * Drags cards by mouse or finger at three window sizes and then asks the server whether they
 * landed in the groups they were dropped on. For each view and grip, `aim` picks a card outside
 * the goal and both ends of its way, `hand` carries it, and `groupsOf` reads the result. The drops
 * of a test add up on the same board, so the next card is chosen only after the drop before it has
 * been checked.
 */
import type { Locator } from '@playwright/test'
import type { Card, CardGroup, Project } from '../../src/services/records'
import { expect, phone, test } from '../fixture'
import { fingerOn, mouseOn, type Point } from '../hand'

/** Where a hand holds a thing, and how far down it takes it from, both as a share of what is in sight. */
type Grip = [across: number, down: number]
const grips: Grip[] = [
  [0.05, 0],
  [0.05, 0.6],
  [0.5, 1],
  [0.95, 1],
]

/** Finds a thing that can be held so and isn't at its goal yet, and the way there, as deep into it as wanted. */
const aim = (goal: Locator, way: [...Grip, depth: number]) =>
  goal.evaluate((goal, [across, down, depth]) => {
    // Right and bottom are cut off at the window's edge: in a window 1280 wide, an element from
    // 100 to 1500 has its middle at 690.
    const pointIn = (element: Element, x: number, y: number): Point => {
      const { left, top, right, bottom } = element.getBoundingClientRect()
      return [
        left + x * (Math.min(right, innerWidth) - left),
        top + y * (Math.min(bottom, innerHeight) - top),
      ]
    }
    // The grip's point has to hit the thing itself, so what is covered or out of the window drops
    // out. Sorting by height makes `down` count from top to bottom as seen, whatever the order in
    // the document.
    const things = [...document.querySelectorAll('.card-tile, .table-view-row')]
      .filter((thing) => !goal.contains(thing))
      .map((thing) => ({ thing, from: pointIn(thing, across, 0.3) }))
      .filter(({ thing, from }) => thing.contains(document.elementFromPoint(...from)))
      .sort((a, b) => a.from[1] - b.from[1])
    // With six things, 0.6 gives `Math.round(0.6 * 5)`, the fourth from the top. With none, the
    // destructuring throws and the test fails.
    const { thing, from } = things[Math.round(down * (things.length - 1))]
    const title = thing.querySelector('.title, .table-view-title')!.textContent.trim()
    return { title, from, to: pointIn(goal, 0.5, depth) }
  }, way)

for (const { column, ...device } of [
  { viewport: { width: 1280, height: 800 }, column: 'In progress' },
  { viewport: { width: 1366, height: 768 }, column: 'In progress' },
  { ...phone, viewport: { width: 820, height: 1180 }, column: 'Ideas' },
]) {
  const { width, height } = device.viewport
  test.describe(`at ${width} × ${height}`, () => {
    test.use(device)

    test('cards land where they are let go', async ({ page, signInAs, askAs }) => {
      await signInAs('ada', '/p/spring-launch')
      const isFinger = 'hasTouch' in device
      const hand = isFinger ? await fingerOn(page) : mouseOn(page)
      const { top_level_card: board } = await askAs<Project>('ben', 'GET /projects/spring-launch')
      const groups = await askAs<CardGroup[]>('ben', `GET /cards/${board.id}/groups`)
      /** On the server, and of its links to other boards, too. */
      async function groupsOf(title: string) {
        const cards = await askAs<Card[]>('ben', 'GET /projects/spring-launch/cards')
        const ids = cards
          .filter((card) => card.title === title)
          .flatMap((card) => card.groups.map(({ id }) => id))
        return groups.filter(({ id }) => ids.includes(id)).map((group) => group.title)
      }

      for (const [view, place, depth] of [
        ['Board', column, 0.5],
        ['Only the main board', 'Design', 0.5],
        ['By team', `${column}, Design`, 0.5],
        // Below its rows.
        ['Everything', 'Ideas', 0.95],
      ] as const) {
        await page.getByText(view, { exact: true }).filter({ visible: true }).first().click()
        for (const grip of grips) {
          const goal = page.getByRole('main').getByLabel(place, { exact: true }).first()
          const { title, from, to } = await aim(goal, [...grip, depth])
          await hand.press(...from)
          if (isFinger) await page.locator('.drag-copy').waitFor()
          for (let step = 1; step <= 10; step++) {
            // Starts slowly and ends fast: the first step covers 1% of the way, the last one 19%.
            const way = (step / 10) ** 2
            await hand.move(from[0] + way * (to[0] - from[0]), from[1] + way * (to[1] - from[1]))
          }
          await page.waitForTimeout(150)
          // Listened for before letting go, so that a quick answer isn't missed. A timeout is
          // swallowed, as the groups read below tell whether the card has landed.
          const answered = page.waitForResponse(/relocate/, { timeout: 30_000 }).catch(() => {})
          await hand.letGo()
          await answered
          // A soft failure lets the remaining grips go on. `In progress, Design` is split into two
          // groups that the card must be in; further groups are allowed.
          expect
            .soft(await groupsOf(title), `${view}: ${title}, held at ${grip.join()}`)
            .toEqual(expect.arrayContaining(place.split(', ')))
        }
      }
    })
  })
}
