/*
 * Measures the timeline, with and without `compactMode`, beside a kanban of the same 5,000 cards.
 * The script in `prepare` first gives the cards dates from 15 days ago on: card 100 starts in 6
 * days and ends 2 days later. Then `show` switches between three saved views, first to time the
 * first bars and later to set the scene for dragging and scrolling.
 */
import { withApplication } from './application.ts'
import { compare } from './compare.ts'
import { firstCards, untilPainted } from './firstCards.ts'
import { scrolling, untilCalm } from './scrolling.ts'

/** Runs in the page: plans all cards over half a year, and offers `show`, which answers the time to the first cards. */
const prepare = `morvane.plugin('bench').run(({ boardContext, cardStore, viewStore }) => {
  const [{ id, name, type }] = boardContext.getModelStore().getAttributesFromModels({ type: 'date' }).toArray()
  const day = (offset) => new Date(Date.now() + offset * 86400000).toISOString().slice(0, 10)
  for (const card of boardContext.getCardStore().query().toArray()) {
    const first = ((Math.floor(card.ref / 30) * 7 + (card.ref % 5)) % 181) - 15
    const value = { start: day(first), end: day(first + (card.ref % 7)) }
    cardStore.update(card, { attributes: [...card.attributes.filter((held) => held.id !== id), { id, name, type, value }] })
  }
  const saved = { ...boardContext.getActiveView(), group_by: [boardContext.getFirstGroupBy().spec] }
  const views = {
    kanban: viewStore.upsert({ ...saved, id: 9001, mode: 'kanban' }),
    compact: viewStore.upsert({ ...saved, id: 9002, mode: 'timeline', mode_options: {} }),
    expanded: viewStore.upsert({ ...saved, id: 9003, mode: 'timeline', mode_options: { compactMode: false } }),
  }
  const untilPainted = ${untilPainted}
  window.show = async (mode) => {
    const start = performance.now()
    boardContext.setActiveView(views[mode], true)
    await untilPainted(mode === 'kanban' ? '.kanban-column .card-tile' : '.timeline-bar')
    return performance.now() - start
  }
}) && undefined`

await withApplication(async ({ browser, openCatalogue }) => {
  const page = await openCatalogue()
  await page.evaluate(prepare)
  await untilCalm(browser, page)
  const { show, bestOf } = firstCards<'kanban' | 'compact' | 'expanded'>(page)

  console.log('5,000 planned cards in 30 groups: the first bars, beside the first cards of the kanban')
  // Both timelines wait for the same `.timeline-bar`, so a kanban stands between them. Bars of the
  // one could otherwise pass for those of the other.
  const best = await bestOf(12, ['compact', 'kanban', 'expanded', 'kanban'])
  compare('timeline', [best.compact, best.kanban], 2)
  compare('timeline with its side list', [best.expanded, best.kanban], 2)

  // Finds a bar whose top left corner lies well inside the window, where the mouse can take hold
  // of it. At least one must start there.
  async function barInView(): Promise<{ x: number; y: number }> {
    const boxes = await page
      .locator('.timeline-bar')
      .evaluateAll((bars) => bars.map((bar) => bar.getBoundingClientRect()).map(({ x, y }) => ({ x, y })))
    return boxes.find(({ x, y }) => x > 620 && x < 1200 && y > 110 && y < 700)!
  }

  // Goes 300 pixels to the right, then 100 to the left of the start, and ends where it began but
  // 20 pixels lower. The button stays down until `smooth` presses Escape and releases it.
  async function dragBar({ x, y }: { x: number; y: number }): Promise<void> {
    await page.mouse.move(x + 10, y + 10)
    await page.mouse.down()
    for (const to of [x + 300, x - 100, x + 10]) await page.mouse.move(to, y + 10, { steps: 20 })
    await page.mouse.move(x + 10, y + 30)
  }

  console.log('the longest frame')
  const { smooth, wheel } = scrolling(browser, page)
  for (const mode of ['compact', 'expanded'] as const) {
    await show(mode)
    await untilCalm(browser, page)
    // Looked up once for three runs, so each run has to leave the bar in its place.
    const bar = await barInView()
    await smooth(`dragging a bar, ${mode}`, () => dragBar(bar))
    await page.mouse.move(900, 400)
    await smooth(`scrolling down, ${mode}`, () => wheel(0, 60))
    await smooth(`scrolling through time, ${mode}`, () => wheel(20, 0))
    // Takes the bars off the page before the next mode looks for its own.
    await show('kanban')
  }
})
