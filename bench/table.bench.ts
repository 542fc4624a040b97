/*
 * Measures a table of 5,000 cards and 20 columns beside the kanban of the same cards. The script
 * in `prepare` adds fields until the project's own, the shelf and the new ones make 20: with 4 of
 * its own, 15 are added. It also offers `show` and `rowsDrawn`, so it has to run first. After the
 * times to the first rows come a check that one changed card redraws one row, and then the longest
 * frames of resizing and scrolling.
 */
import { withApplication } from './application.ts'
import { compare } from './compare.ts'
import { firstCards, untilPainted } from './firstCards.ts'
import { scrolling, untilCalm } from './scrolling.ts'

/** Runs in the page: fills 20 columns, and offers `show`, which answers the time to the first cards, and `rowsDrawn`. */
const prepare = `morvane.plugin('bench').run(({ attributeRepr, boardContext, cardModelStore, cardStore, viewStore }) => {
  const model = cardModelStore.getProjectModel(boardContext.getProject())
  const own = model.attributes.map(({ name }) => name)
  const more = Array.from({ length: 19 - own.length }, (_, index) => ({
    ...model.attributes[0], id: 9000 + index, name: 'Field ' + index, type: index % 3 ? 'text' : 'number',
  }))
  cardModelStore.addAttributes(model, more)
  for (const card of boardContext.getCardStore().query().toArray()) {
    const values = more.map(({ id, name, type }) => ({ id, name, type, value: type === 'number' ? card.ref : id % 2 ? 'Lot ' + card.ref : 'Ask before ordering more of ' + card.title }))
    cardStore.update(card, { attributes: [...card.attributes, ...values] })
  }
  const saved = { ...boardContext.getActiveView(), group_by: [boardContext.getFirstGroupBy().spec] }
  const columns = [...own, 'Shelf', ...more.map(({ name }) => name)]
  const add = (id, mode, visible_attributes) => viewStore.upsert({ ...saved, id, mode, mode_options: { visible_attributes } })
  const views = { kanban: add(9001, 'kanban', own), table: add(9002, 'table', columns) }
  const untilPainted = ${untilPainted}
  window.show = async (mode) => {
    const start = performance.now()
    boardContext.setActiveView(views[mode], true)
    await untilPainted(mode === 'kanban' ? '.kanban-column .card-tile' : '.table-view-row')
    return performance.now() - start
  }
  window.rowsDrawn = async () => {
    const drawn = new Set()
    const { getAttributeWidgets } = attributeRepr
    attributeRepr.getAttributeWidgets = (field, card) => (drawn.add(card), getAttributeWidgets.call(attributeRepr, field, card))
    const title = document.querySelectorAll('.table-view-title')[3].textContent
    cardStore.update(cardStore.query({ title }).toArray()[0], { title: title + '!' })
    await new Promise((done) => setTimeout(done, 500))
    attributeRepr.getAttributeWidgets = getAttributeWidgets
    return drawn.size
  }
}) && undefined`

await withApplication(async ({ browser, openCatalogue }) => {
  const page = await openCatalogue()
  await page.evaluate(prepare)
  await untilCalm(browser, page)
  const { bestOf } = firstCards<'kanban' | 'table'>(page)

  console.log('5,000 cards in 30 groups and 20 columns: the first rows, beside the first cards of the kanban')
  const best = await bestOf(10, ['kanban', 'table'])
  compare('table', [best.table, best.kanban], 1.5)

  // Rows still being drawn from before would be counted by `rowsDrawn` as well.
  await untilCalm(browser, page)
  // Changes the title of the fourth row on the page, so the table must be on show, and counts the
  // different cards whose widgets are asked for in the next 500 ms. A card asked for twice counts
  // once.
  const rows = await page.evaluate<number>('rowsDrawn()')
  // None is as wrong as two: the change would then not have reached its row.
  if (rows !== 1) process.exitCode = 1
  console.log(
    `${'rows drawn for one changed card'.padEnd(58)}${String(rows).padStart(12)} ${rows === 1 ? 'ok' : 'NOT ONE'}`,
  )

  // Drags the edge of the first field column 297 pixels to the right and back in 60 moves, so the
  // width ends as it began. The button stays down here, as `smooth` ends each run with Escape and
  // then releases the mouse.
  async function resize(): Promise<void> {
    const { x, y } = (await page
      .locator('.table-view-header.mod-field .table-view-resizer')
      .first()
      .boundingBox())!
    await page.mouse.move(x + 3, y + 10)
    await page.mouse.down()
    for (const to of [x + 300, x + 3]) await page.mouse.move(to, y + 10, { steps: 30 })
  }

  console.log('the longest frame')
  const { smooth, wheel } = scrolling(browser, page)
  await smooth('resizing a column', resize)
  // The wheel turns whatever lies under the mouse, which the resizing left on the header.
  await page.mouse.move(700, 400)
  await smooth('scrolling down', () => wheel(0, 100))
  await smooth('scrolling sideways', () => wheel(12, 0))
})
