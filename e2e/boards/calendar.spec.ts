/*
 * Plans cards with the mouse in one long test: a new card is drawn over several days, moved,
 * lengthened, taken from the unscheduled ones and refused by the server. `corner` finds where to
 * take hold and `drag` carries that point to another day. After a change, `expectSaved` compares
 * the server's dates with the event on the page, so neither can be right alone. The steps share
 * one month, and later ones rely on the dates that earlier ones have set.
 */
import type { Locator, Page } from '@playwright/test'
import type { Card } from '../../src/services/records'
import { expect, test } from '../fixture'

// Summer time begins there on the last Sunday of September.
test.use({ timezoneId: 'Pacific/Auckland' })

type Point = [x: number, y: number]

/** Just inside its top left corner: the number of a day, the first day of an event. */
async function corner(target: Locator): Promise<Point> {
  // Hovering also scrolls the target into view, so the box must be measured afterwards: the mouse
  // works with positions in the window.
  await target.hover({ position: { x: 14, y: 10 } })
  const { x, y } = (await target.boundingBox())!
  return [x + 14, y + 10]
}

async function drag(page: Page, [x, y]: Point, onto: Locator): Promise<void> {
  const goal = (await onto.boundingBox())!
  await page.mouse.move(x, y)
  await page.mouse.down()
  // Ends low in the cell, in the middle of its width, and gets there by six moves instead of one
  // jump.
  await page.mouse.move(goal.x + goal.width / 2, goal.y + goal.height - 10, { steps: 6 })
  await page.mouse.up()
}

test('cards are planned on the days that they are dropped on', async ({ page, signInAs, askAs, request }) => {
  await signInAs('ada', '/p/spring-launch')
  await page.getByText('Calendar', { exact: true }).click()
  // Beyond the dates of the sample.
  const title = page.locator('.calendar-title')
  // At least four months on, then further to the next September. From August, four turns lead to
  // December and nine more to September of the following year.
  for (let turns = 0; turns < 4 || !(await title.innerText()).startsWith('September'); turns++) {
    await page.getByRole('button', { name: 'Next period' }).click()
  }
  const year = (await title.innerText()).slice(-4)
  const date = (number: number) => `${year}-09-${String(number).padStart(2, '0')}`
  // The comma matters, because names are matched by their parts: `September 2,` does not occur in
  // `September 22,`.
  const day = (number: number) => page.getByRole('cell', { name: `September ${number}, ${year}` })
  const event = (name: string, on: number) => day(on).locator('.card-event.is-start', { hasText: name })

  const { top_level_card: board } = await askAs<{ top_level_card: Card }>(
    'ben',
    'GET /projects/spring-launch',
  )
  async function expectSaved(name: string, start: number | null, end: number): Promise<void> {
    const saved = async () => {
      // Asked for as Ben, from the server, so a date that is merely drawn on Ada's page does not
      // count.
      const cards = await askAs<Card[]>('ben', `GET /cards/${board.id}/children?per_page=100`)
      return cards.find((card) => card.title === name)?.attributes.find(({ type }) => type === 'date')?.value
    }
    // A card with a single day has no start: null stays null here, and the event is then looked
    // for on its end.
    await expect.poll(saved).toEqual({ start: start && date(start), end: date(end) })
    await expect(event(name, start ?? end)).toBeVisible()
    // A second start would be a copy left behind on the old day.
    await expect(page.locator('.card-event.is-start', { hasText: name })).toHaveCount(1)
  }

  const nameBox = page.getByPlaceholder('Name your new card...')
  await drag(page, await corner(day(2)), day(4))
  await nameBox.fill('Autumn')
  await title.click()
  await expect(nameBox).toBeHidden()
  await drag(page, await corner(day(2)), day(4))
  await expect(nameBox).toBeFocused()
  // The name typed before the click elsewhere must still be in the box, since ` fair` alone
  // completes it to `Autumn fair`.
  await page.keyboard.type(' fair')
  await page.keyboard.press('Enter')
  await expectSaved('Autumn fair', 2, 4)

  await drag(page, await corner(day(11)), day(12))
  await expect(page.getByPlaceholder('Name your new card...')).toBeFocused()
  await page.keyboard.press('Escape')

  // Held by its first day, the event keeps its length: 2 to 4 becomes 22 to 24.
  await drag(page, await corner(event('Autumn fair', 2)), day(22))
  await expectSaved('Autumn fair', 22, 24)

  await page.locator('.card-event.is-end', { hasText: 'Autumn fair' }).hover()
  const handle = (await page.locator('.calendar-event-handle:visible').boundingBox())!
  await drag(page, [handle.x + 4, handle.y + 8], day(30))
  // The last Sunday of September falls between the 24th and the 30th, so these days include the
  // change of the clock in any year.
  await expectSaved('Autumn fair', 22, 30)

  await page.getByRole('button', { name: 'Unscheduled cards' }).click()
  const tile = page.locator('.calendar-unscheduled .card-tile', { hasText: 'Lend lamps to libraries?' })
  await drag(page, await corner(tile), day(9))
  await expect(tile).toHaveCount(0)
  await expectSaved('Lend lamps to libraries?', null, 9)

  await request.post('/test/rules', {
    data: { path: '/attributes', method: 'POST', times: 1, status: 403, error: 'The fair is booked' },
  })
  await drag(page, await corner(event('Autumn fair', 22)), day(1))
  await page.getByText('The fair is booked').waitFor()
  await page.keyboard.press('Escape')
  // After the refusal, the event must be back on its old days on the page as well.
  await expectSaved('Autumn fair', 22, 30)

  await event('Lend lamps', 9).press('Enter')
  await expect(page.getByRole('dialog')).toContainText('Lend lamps to libraries?')
  await page.keyboard.press('PageUp')
  await expect(page.getByRole('dialog')).toContainText('Autumn fair')
  await page.keyboard.press('PageDown')
  await expect(page.getByRole('dialog')).toContainText('Lend lamps to libraries?')
  await page.keyboard.press('Escape')
  await expect(event('Lend lamps', 9)).toBeFocused()

  // Too low for the month, which nobody has scrolled yet.
  await page.setViewportSize({ width: 1280, height: 200 })
  await page.getByRole('button', { name: 'Next period' }).click()
  await page.getByRole('button', { name: 'Previous period' }).click()
  await expect(event('Autumn fair', 22)).not.toBeInViewport()
  await page.keyboard.press('ArrowUp')
  await expect(event('Autumn fair', 22)).toBeInViewport()
})
