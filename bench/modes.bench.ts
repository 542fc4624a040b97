/*
 * Compares the list and the swimlanes with the kanban on the same 5,000 cards, measures the
 * longest frames of scrolling, and then checks that changes of the view leave nothing behind. It
 * all rests on the script evaluated in the page: `firstCards` calls its `window.show`, and
 * `leavesNothing` counts the classes in its `window.kinds`.
 */
import { withApplication } from './application.ts'
import { compare } from './compare.ts'
import { firstCards, untilPainted } from './firstCards.ts'
import { leavesNothing } from './held.ts'
import { scrolling, untilCalm } from './scrolling.ts'

/**
 * `swimlanes` is a kanban view with the suppliers as a second grouping; these names pick one of
 * the views that the script adds.
 */
const modes = ['kanban', 'list', 'swimlanes'] as const
type Mode = (typeof modes)[number]

/** Runs in the page: gives the cards 50 suppliers as lanes, and offers `show`, which answers the time to the first cards. */
const prepare = `morvane.plugin('bench').run(({ boardContext, cardGroupStore, cardGroupTypeStore, cardStore, viewStore }) => {
  const shelves = boardContext.getFirstGroupBy()
  const [shelf] = shelves.store.query()
  const type = cardGroupTypeStore.upsert({ ...shelves.groupType, id: 9000, name: 'Supplier' })
  for (let lane = 0; lane < 50; lane++) {
    cardGroupStore.upsert({ ...shelf, id: 9000 + lane, type_id: type.id, title: 'Supplier ' + lane, position: lane })
  }
  for (const card of boardContext.getCardStore().query().toArray()) {
    const { id, title } = cardGroupStore.get(9000 + (Math.floor(card.ref / 30) % 50))
    cardStore.update(card, { groups: [...card.groups, { id, title, type_id: type.id, position: card.ref }] })
  }
  const saved = boardContext.getActiveView()
  const add = (id, mode, ...lanes) => viewStore.upsert({ ...saved, id, mode, group_by: [shelves.spec, ...lanes] })
  const views = {
    kanban: add(9001, 'kanban'),
    list: add(9002, 'list'),
    swimlanes: add(9003, 'kanban', { type: 'group_type', id: type.id }),
  }
  const roots = { kanban: '.kanban-column', list: '.checklist', swimlanes: '.swimlane' }
  const untilPainted = ${untilPainted}
  window.show = async (mode) => {
    const start = performance.now()
    boardContext.setActiveView(views[mode], true)
    await untilPainted(roots[mode] + ' .card-tile')
    return performance.now() - start
  }
  window.kinds = { stores: cardStore.constructor, screens: boardContext.top().screen.constructor }
}) && undefined`

await withApplication(async ({ browser, openCatalogue }) => {
  const page = await openCatalogue()
  // Thirty cards in a row share a lane: card 95 goes to lane 3, and from card 1,500 on the lanes
  // start again at 0, as 50 % 50 = 0.
  await page.evaluate(prepare)
  await untilCalm(browser, page)
  const { show, bestOf } = firstCards<Mode>(page)

  console.log('5,000 cards in 30 groups and 50 lanes: the first cards, beside those of the kanban')
  // Each comes from another mode, so that nothing of it stands already.
  const best = await bestOf(30, ['list', 'kanban', 'list', 'swimlanes'])
  // Beside a kanban of 20 ms, the list may take up to 30 ms.
  compare('list', [best.list, best.kanban], 1.5)
  compare('swimlanes', [best.swimlanes, best.kanban], 1.5)

  console.log('the longest frame')
  const { smooth, wheel } = scrolling(browser, page)
  await page.mouse.move(700, 400)
  // The swimlanes came last in the order above, so they are still on screen.
  await smooth('scrolling down the swimlanes', () => wheel(0, 50))
  await smooth('scrolling along the swimlanes', () => wheel(40, 0))
  await show('list')
  await untilCalm(browser, page)
  await smooth('scrolling the list', () => wheel(0, 100))

  // The numbers count down to 1, and 1 % 3 picks the list, so each look is taken with the same
  // view on screen.
  await leavesNothing(page, (change) => show(modes[change % modes.length]))
})
