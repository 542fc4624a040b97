/*
 * Opens the board of 5,000 cards and measures its longest frame in three cases: the wheel over a
 * column, the wheel sideways, and a card held by the mouse.
 */
import { withApplication } from './application.ts'
import { scrolling } from './scrolling.ts'

await withApplication(async ({ browser, openCatalogue }) => {
  const page = await openCatalogue()

  const { smooth, wheel } = scrolling(browser, page)
  console.log('the longest frame of a board with 5,000 cards in 30 columns')
  await page.mouse.move(450, 400)
  await smooth('scrolling a column', () => wheel(0, 50))
  await smooth('scrolling the board', () => wheel(40, 0))
  await smooth('dragging a card across the columns and to the edge', async () => {
    await page.mouse.move(450, 300)
    await page.mouse.down()
    await page.mouse.move(1000, 500, { steps: 60 })
    await page.mouse.move(300, 300, { steps: 60 })
    await page.mouse.move(1270, 400, { steps: 30 })
    // The held card rests at the edge for half a second, which is measured too.
    await page.waitForTimeout(500)
  })
})
