/*
 * Measures how the search page shows 5,000 found cards in three ways. The script in `prepare` puts
 * `window.show` on the page, so it must have run before `bestOf` or `show` is called. Times to the
 * first cards are compared with those of the kanban, then scrolling is measured in each mode, and
 * at last the modes are switched over and over to see what stays held.
 */
import { withApplication } from './application.ts'
import { compare } from './compare.ts'
import { firstCards, untilPainted } from './firstCards.ts'
import { leavesNothing } from './held.ts'
import { scrolling, untilCalm } from './scrolling.ts'

const modes = ['kanban', 'list', 'swimlanes'] as const
type Mode = (typeof modes)[number]

/** Runs in the page: offers `show`, which answers the time to the first cards. */
const prepare = `morvane.plugin('bench').run(({ cardStore, globalSearchContext }) => {
  const shelves = { type: 'name', id: 'Shelf' }
  const views = {
    kanban: { mode: 'kanban', group_by: [shelves, { type: 'nothing' }] },
    list: { mode: 'list', group_by: [shelves, { type: 'nothing' }] },
    swimlanes: { mode: 'kanban', group_by: [shelves, { type: 'projects' }] },
  }
  const roots = { kanban: '.kanban-column', list: '.checklist', swimlanes: '.swimlane' }
  const untilPainted = ${untilPainted}
  window.show = async (mode) => {
    globalSearchContext.updateView(views[mode])
    // How long the server takes to name the groups is not ours.
    while (globalSearchContext.activeView !== globalSearchContext.latestView) {
      await new Promise((done) => { const off = globalSearchContext.on('activeViewChanged', () => done(off())) })
    }
    const start = performance.now()
    await untilPainted(roots[mode] + ' .card-tile')
    return performance.now() - start
  }
  window.kinds = { stores: cardStore.constructor }
}) && undefined`

await withApplication(async ({ browser, openAs }) => {
  const page = await openAs('ada', `/search?q=${encodeURIComponent('project="Parts catalogue"')}`)
  await page.getByText('5000 cards found').waitFor({ timeout: 120_000 })
  await page.evaluate(prepare)
  await untilCalm(browser, page)
  const { show, bestOf } = firstCards<Mode>(page)

  console.log('5,000 found cards in 30 groups: the first cards, beside those of the kanban')
  // Each comes from another grouping, and sorts all cards anew.
  const best = await bestOf(5, ['swimlanes', 'kanban', 'swimlanes', 'list'])
  // In proportion to the kanban: if that takes 200 ms, the list may take 300.
  compare('list', [best.list, best.kanban], 1.5)
  compare('swimlanes', [best.swimlanes, best.kanban], 1.5)

  console.log('the longest frame')
  const { smooth, wheel } = scrolling(browser, page)
  await page.mouse.move(500, 400)
  for (const mode of modes) {
    await show(mode)
    // Cards still being drawn after the first ones would count as frames of the scrolling.
    await untilCalm(browser, page)
    await smooth(`scrolling the ${mode}`, () => wheel(0, 100))
  }

  // Consecutive numbers give different modes: 2 is the swimlanes, and 3 is the kanban again.
  await leavesNothing(page, (change) => show(modes[change % modes.length]))
})
