/*
 * Drives the board through three journeys: a card typed, dragged and another held back by a lost
 * connection, a card with every type of field, and a comment with formatting and a mention. All
 * three are skipped when `isMissing` is set. They act through real mouse and keyboard events, so
 * the focus and the position of elements matter from one step to the next.
 */
import type { Page } from '@playwright/test'
import { cardWith, everyType, fillEveryField } from '../cards/everyField'
import { expect } from '../fixture'
import { enter } from '../site'
import { isMissing, test } from './fixture'

test.skip(isMissing, 'There is no WebKit')

const tile = (page: Page, title: string) => page.getByRole('article', { name: title, exact: true })

/**
 * Types into whatever has the focus after the click on "Add card", so nothing may take the focus
 * in between. It returns without waiting for the card to show, so callers wait for its tile or
 * text themselves.
 */
async function typeCard(page: Page, title: string): Promise<void> {
  await page
    .getByRole('region', { name: 'Ideas', exact: true })
    .getByRole('button', { name: 'Add card' })
    .click()
  await page.keyboard.type(title)
  await page.keyboard.press('Enter')
  await page.keyboard.press('Escape')
}

test('a card is typed and dragged, another one waits for the end of a tunnel, and both outlast a reload', async ({
  page,
  request,
}) => {
  await enter(page, 'ada', '/p/spring-launch')
  await tile(page, 'Lend lamps to libraries?').waitFor()
  await typeCard(page, 'Lamp for boats')

  const toDo = page.getByRole('region', { name: 'To do', exact: true })
  await tile(page, 'Lamp for boats').hover()
  await page.mouse.down()
  const { x, y } = (await toDo.boundingBox())!
  // Eight steps send a row of mouse moves instead of one jump, ending 100 pixels inside the
  // column's top left corner.
  await page.mouse.move(x + 100, y + 100, { steps: 8 })
  await page.mouse.up()
  await toDo.getByText('Lamp for boats').waitFor()

  // The server refuses both calls and sockets before the page is told that it is offline. The
  // `offline` event alone cuts no connection, so without these rules the second card could be sent
  // at once.
  await request.post('/test/rules', { data: { path: '/api/', status: 503 } })
  await request.post('/test/sockets', { data: { drop: true, refuse: true } })
  await page.evaluate(() => dispatchEvent(new Event('offline')))
  await page.getByText('You are offline').waitFor()
  await typeCard(page, 'Lamp for tents')
  // The server answers again before `online` is dispatched, so what the page sends in response can
  // succeed.
  await request.delete('/test/rules')
  await request.post('/test/sockets', { data: { refuse: false } })
  await page.evaluate(() => dispatchEvent(new Event('online')))
  // The reload waits for a number such as "#12" on the tile, so that it does not happen while the
  // card is still unsent.
  await expect.poll(() => tile(page, 'Lamp for tents').textContent(), { timeout: 60_000 }).toMatch(/#\d/)

  await page.reload()
  await tile(page, 'Lamp for tents').waitFor()
  await toDo.getByText('Lamp for boats').waitFor()
})

test('every type of field is filled', async ({ page, askAs }) => {
  test.slow()
  const card = await cardWith(askAs, everyType)
  await enter(page, 'ada', card.route)
  await fillEveryField(card, [page], (target) => target.click())
})

test('a comment has bold words and mentions somebody', async ({ page }) => {
  await enter(page, 'ada', '/p/spring-launch#1')
  await page.getByRole('button', { name: /^Write a comment/ }).click()
  await page.locator('.content-composer [contenteditable]').waitFor()
  await page.keyboard.type('The ')
  // The shortcut toggles bold on before "red" and off after it, so only that word may end up in
  // `strong`.
  await page.keyboard.press('ControlOrMeta+b')
  await page.keyboard.type('red')
  await page.keyboard.press('ControlOrMeta+b')
  await page.keyboard.type(' one, @be')
  await page.getByRole('option', { name: /Ben Okafor/ }).click()
  await page.getByRole('button', { name: 'Comment', exact: true }).click()
  const comment = page.locator('.card-view-stream .card-comment').last()
  // `last()` is looked up anew at each poll, so an older comment may match at first. The bold word
  // is read just once, which is why this wait comes before it.
  await expect.poll(() => comment.textContent()).toContain('The red one, @ben')
  expect(await comment.locator('strong').textContent()).toBe('red')
})
