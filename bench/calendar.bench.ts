/*
 * Compares the calendar, with 2,000 cards crowded into one month, to the kanban of the same board,
 * then measures frames of scrolling and dragging in the calendar. A script evaluated in the page
 * rewrites the dates, adds three views and sets `window.show`. `firstCards` calls that function,
 * so the script has to run first, and on a board whose cards have arrived.
 */
import { withApplication } from './application.ts'
import { compare } from './compare.ts'
import { firstCards } from './firstCards.ts'
import { scrolling, untilCalm } from './scrolling.ts'

/** Runs in the page: crowds 2,000 cards into this month, and offers `show`, which answers the time to the first cards. */
const prepare = `morvane.plugin('bench').run(({ boardContext, cardStore, viewStore }) => {
  const [{ id, name, type }] = boardContext.getModelStore().getAttributesFromModels({ type: 'date' }).toArray()
  const day = (number) => new Date().toISOString().slice(0, 8) + String(number).padStart(2, '0')
  for (const card of boardContext.getCardStore().query().toArray()) {
    const first = 1 + (Math.floor(card.ref / 5) % 26)
    const value = card.ref % 5 < 2 ? { start: day(first), end: day(first + (card.ref % 3)) } : null
    cardStore.update(card, { attributes: [...card.attributes.filter((held) => held.id !== id), { id, name, type, value }] })
  }
  const add = (id, mode) => viewStore.upsert({ ...boardContext.getActiveView(), id, mode })
  const views = { kanban: add(9001, 'kanban'), calendar: add(9002, 'calendar'), list: add(9003, 'list') }
  const first = { kanban: '.kanban-column .card-tile', calendar: '.card-event', list: '.checklist .card-tile' }
  window.show = async (mode) => {
    const start = performance.now()
    boardContext.setActiveView(views[mode], true)
    do await new Promise((done) => requestAnimationFrame(() => setTimeout(done)))
    while (!document.querySelector(first[mode])?.checkVisibility({ visibilityProperty: true }))
    return performance.now() - start
  }
}) && undefined`

await withApplication(async ({ browser, openAs }) => {
  const page = await openAs('ada', '/p/parts-catalogue')
  await page.getByText('Shelf 30').waitFor({ state: 'attached' })
  // The dates start on days 1 to 26 and last up to two days more, so day 28 is the latest and
  // exists in any month. Card 11 starts on 1 + 2 = 3 and, as 11 % 3 = 2, ends on 5; card 13 gets
  // no date, as 13 % 5 = 3.
  await page.evaluate(prepare)

  console.log('2,000 of 5,000 cards in one month, beside the first cards of the kanban')
  await untilCalm(browser, page)
  // Both take the place of a list, so that they have the same to clear away.
  const order = ['list', 'calendar', 'list', 'kanban'] as const
  // The list keeps the kanban's code warm; the calendar's takes some twenty runs to get there.
  const best = await firstCards<(typeof order)[number]>(page).bestOf(30, order)
  compare('a crowded month', [best.calendar, best.kanban], 2)

  console.log('the longest frame')
  // The runs ended with the kanban, so this brings the calendar back; its time is not used.
  await page.evaluate(`show('calendar')`)
  await page.getByRole('button', { name: 'Unscheduled cards' }).click()
  await untilCalm(browser, page)
  const { smooth, wheel } = scrolling(browser, page)
  // The wheel scrolls what lies under the pointer.
  await page.locator('.calendar-unscheduled .card-tile').first().hover()
  await smooth('scrolling the unscheduled cards', () => wheel(0, 60))
  await smooth('dragging an event', async () => {
    const event = page.locator('.card-event.is-start').first()
    await event.hover({ position: { x: 10, y: 10 } })
    const { x, y } = (await event.boundingBox())!
    await page.mouse.down()
    await page.mouse.move(1100, 600, { steps: 30 })
    // Back to the point where the event was taken up.
    await page.mouse.move(x + 10, y + 10, { steps: 30 })
  })
})
