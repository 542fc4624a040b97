/*
 * Plans cards on a timeline by dragging and checks both the dates that are sent and the place
 * where the bar ends up. Days are whole numbers counted from today: `xOf` turns them into
 * positions, `textOf` into dates, and `shown` reads them back from a bar. The steps must run in
 * this order, as each one takes the bar where the one before has left it.
 */
import type { Locator } from '@playwright/test'
import type { Card } from '../../src/services/records'
import { expect, test } from '../fixture'

// West of Greenwich, a day read as an instant would slip into the one before.
test.use({ timezoneId: 'Pacific/Honolulu' })

test('cards are planned with the mouse, and a refused change springs back', async ({
  page,
  request,
  signInAs,
  askAs,
}) => {
  await signInAs('ada', '/p/spring-launch')
  await page.getByText('Road to launch').click()
  await page.locator('.timeline-bar').first().waitFor()
  // No list shows to which it could add.
  await page.keyboard.press('c')
  await page.getByRole('button', { name: 'All cards' }).click()

  const tile = (title: string) => page.getByRole('article', { name: title, exact: true })
  const bar = (title: string) => page.locator(`.timeline-bar-body[title="${title}"]`)
  const boxOf = async (target: Locator) => (await target.boundingBox())!
  await expect(tile('Packaging')).toBeVisible()
  await page.keyboard.press('ArrowDown')
  await expect(page.locator('.card-tile.selected')).toBeVisible()
  // Measured once, and later positions count from it, so the timeline must not scroll sideways
  // after this.
  const today = await boxOf(page.locator('.timeline-date.current'))

  /** Days count from today. */
  const xOf = (day: number) => today.x + (day + 0.5) * today.width
  // The Swedish locale writes dates as `YYYY-MM-DD`. The zone is named again because this runs
  // outside the browser, and Honolulu has no daylight saving time, so a day is always 24 hours.
  const textOf = (day: number) =>
    new Date(Date.now() + day * 86_400_000).toLocaleDateString('sv', { timeZone: 'Pacific/Honolulu' })
  const shown = (title: string) => async () => {
    const { x, width } = await boxOf(bar(title))
    // The width of a day is taken off to get the start of the last one: a bar that begins one day
    // after today and is three days wide gives `[1, 3]`. Adding 0 turns -0 into 0, which `toEqual`
    // tells apart.
    return [x, x + width - today.width].map((edge) => Math.round((edge - today.x) / today.width) + 0)
  }

  async function drag(title: string, from: number, to: number) {
    const y = (await boxOf(tile(title))).y + 20
    await page.mouse.move(from - 6, y)
    await page.mouse.move(from, y)
    await page.mouse.down()
    await page.mouse.move(to, y, { steps: 4 })
    // Listened for before the release, which is what sends the change.
    const sent = page.waitForRequest((asked) => asked.method() !== 'GET' && asked.url().includes('/attr'))
    await page.mouse.up()
    return sent
  }

  async function plan(title: string, [from, to]: number[], [first, last]: number[]): Promise<void> {
    const sent = await drag(title, from, to)
    expect(sent.postDataJSON()).toEqual({ value: { start: textOf(first), end: textOf(last) } })
    await sent.response()
    await expect.poll(shown(title)).toEqual([first, last])
  }

  const idea = 'A lamp that dims with the sunset'
  // One pixel past the right edge of the day, where the end of a bar is gripped.
  const endOf = (day: number) => xOf(day) + today.width / 2 + 1
  await test.step('drawn', () => plan(idea, [xOf(1), xOf(3)], [1, 3]))
  // Held at day 2 and let go at -3, the bar moves by -5: 1 becomes -4, and 3 becomes -2.
  await test.step('moved', () => plan(idea, [xOf(2), xOf(-3)], [-4, -2]))
  await test.step('stretched', () => plan(idea, [endOf(-2), endOf(4)], [-4, 4]))
  await test.step('carried in', async () =>
    plan('Packaging', [(await boxOf(tile('Packaging'))).x + 80, xOf(6)], [6, 6]))

  await test.step('refused', async () => {
    await request.post('/test/rules', {
      data: { path: '/attr', method: 'POST', status: 403, error: 'The plan is frozen', times: 1 },
    })
    await drag(idea, xOf(0), xOf(5))
    await expect(page.getByRole('alertdialog')).toContainText('The plan is frozen')
    await page.keyboard.press('Escape')
    await expect.poll(shown(idea)).toEqual([-4, 4])
    await expect(page.getByRole('alertdialog')).toBeHidden()
  })

  // The end can't pass the start, so one day is left, at -4.
  await test.step('pulled past its other end', () => plan(idea, [endOf(4), endOf(-9)], [-4, -4]))

  await test.step('called off, and carried back to its place', async () => {
    const y = (await boxOf(bar(idea))).y + 8
    for (const [to, key] of [
      [2, 'Escape'],
      [-4, 'Shift'],
    ] as const) {
      await page.mouse.move(xOf(-4), y)
      await page.mouse.down()
      await page.mouse.move(xOf(0), y, { steps: 4 })
      await page.mouse.move(xOf(to), y)
      await page.keyboard.press(key)
      await page.mouse.up()
      // Read at once instead of polled, so a bar that jumps and then returns is noticed. No card
      // may open either, as a release after a drag isn't a click.
      expect(await shown(idea)()).toEqual([-4, -4])
      await expect(page.getByRole('dialog')).toBeHidden()
    }
  })

  await bar(idea).click()
  await expect(page.getByRole('dialog')).toContainText(idea)
  await page.keyboard.press('Escape')

  await test.step('deleted by a colleague meanwhile', async () => {
    const cards = await askAs<Card[]>('ben', 'GET /projects/spring-launch/cards')
    await bar(idea).hover()
    await page.mouse.down()
    // The bar is still held while the card is deleted, so the release has to cope with a card that
    // is gone.
    await page.mouse.move(xOf(6), 0)
    await askAs('ben', `DELETE /cards/${cards.find(({ title }) => title === idea)!.id}`)
    await expect(tile(idea)).toBeHidden()
    await page.mouse.up()
    await expect(page.getByRole('alertdialog')).toContainText('This card has been deleted')
  })
})
