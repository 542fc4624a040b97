/*
 * Drags cards across a board with real mouse and touch input while the server changes the same
 * board or refuses a move. Each test starts from reset data with Ada on the Spring launch board.
 * `carry` takes a card and leaves the button pressed, so that a test can let something happen
 * before it releases; `benMoves` is that something, a move by a colleague made purely through the
 * API. The columns are then compared by their titles, in order.
 */
import { expect, test, type APIRequestContext, type Locator, type Page } from '@playwright/test'
import { signIn } from './signIn'

test.beforeEach(async ({ page, request }) => {
  await request.post('/test/reset')
  await page.goto('/')
  await signIn(page, 'Ada Moreau')
  await page.goto('/#/p/spring-launch')
})

/**
 * Without `exact` the title would also match as a part of a longer one, whatever the case.
 */
const column = (page: Page, title: string) => page.getByRole('region', { name: title, exact: true })
const titles = (page: Page, of: string) => column(page, of).locator('.card-tile .title')
const card = (page: Page, title: string) => page.locator('.card-tile', { hasText: title })

/**
 * Gives the centre of an element in viewport pixels, moved down by `down`, or up if that is
 * negative. A box at 100, 200 that is 240 wide and 60 high gives [220, 218] for -12. An element
 * that is not visible has no box, and the call fails.
 */
async function middle(target: Locator, down = 0): Promise<[x: number, y: number]> {
  const { x, y, width, height } = (await target.boundingBox())!
  return [x + width / 2, y + height / 2 + down]
}

/** Takes a card and holds it over another one. */
async function carry(page: Page, title: string, over: string): Promise<void> {
  const [x, y] = await middle(card(page, title))
  await page.mouse.move(x, y)
  await page.mouse.down()
  // This small move starts the drag before the target is measured, so the target's place is read
  // with the card already lifted. Aiming 12 pixels above the centre puts the card before the other
  // one. The button stays down; the caller has to release it.
  await page.mouse.move(x, y + 10)
  await page.mouse.move(...(await middle(card(page, over), -12)), { steps: 5 })
}

/** Ben moves a card to the top of the column that holds another one. */
async function benMoves(request: APIRequestContext, title: string, beside: string): Promise<void> {
  const { token } = (await (await request.post('/test/token', { data: { user: 'ben' } })).json()) as {
    token: string
  }
  const headers = { Authorization: `Bearer ${token}` }
  // `never` can be cast to whatever shape each caller expects.
  const ask = async (path: string) =>
    (await request.get(`/api/1.0${path}`, { headers })).json() as Promise<never>
  const { top_level_card } = (await ask('/projects/spring-launch')) as { top_level_card: { id: number } }
  const cards = (await ask(`/cards/${top_level_card.id}/children?per_page=100`)) as {
    id: number
    title: string
    groups: { id: number }[]
  }[]
  const named = (name: string) => cards.find((one) => one.title === name)!
  // The target column is the first group of the card `beside`, and position 0 is its top. Both
  // cards must be among the first hundred children, and their titles must match exactly.
  await request.post(`/api/1.0/cards/${named(title).id}/relocate`, {
    headers,
    data: { parent_id: top_level_card.id, group_id: [named(beside).groups[0].id], position: 0 },
  })
}

test('cards are typed one after another and moved, while a colleague moves others', async ({
  page,
  request,
}) => {
  await column(page, 'Ideas').getByRole('button', { name: 'Add card' }).click()
  await page.keyboard.type('Lamp for boats')
  await page.keyboard.press('Enter')
  await page.keyboard.type('Lamp for te')
  // Ben's move arrives in the middle of a word. Waiting until it shows means that "nts" is typed
  // into a column that has already changed, which fails if the update takes away the text or the
  // focus.
  await benMoves(request, 'Brief the call centre', 'Lend lamps to libraries?')
  await expect(titles(page, 'Ideas').first()).toHaveText('Brief the call centre')
  await page.keyboard.type('nts')
  await page.keyboard.press('Enter')
  await page.keyboard.press('Escape')
  await expect(titles(page, 'Ideas').last()).toHaveText('Lamp for tents')

  await carry(page, 'Lamp for boats', 'Lend lamps to libraries?')
  // The same for a drag: the column changes while the card is held, and the button is released
  // only after the change is visible.
  await benMoves(request, 'Compare three couriers', 'Lend lamps to libraries?')
  await expect(titles(page, 'Ideas').first()).toHaveText('Compare three couriers')
  await page.mouse.up()
  // Ideas began as A lamp, Lend lamps, Repair. The two typed cards went to the end, Ben put first
  // Brief and then Compare on top, and the drop placed "Lamp for boats" before "Lend lamps".
  const ideas = [
    'Compare three couriers',
    'Brief the call centre',
    'A lamp that dims with the sunset',
    'Lamp for boats',
    'Lend lamps to libraries?',
    'Repair evenings in the shops',
    'Lamp for tents',
  ]
  await expect(titles(page, 'Ideas')).toHaveText(ideas)
  // Until here the order could exist in the browser alone; after a reload it comes from the
  // server.
  await page.reload()
  await expect(titles(page, 'Ideas')).toHaveText(ideas)
})

test('a refused drop returns the card, says why, and the next one works', async ({ page, request }) => {
  // `times: 1` uses the rule up on the first drop, so the second one, with the same cards, gets
  // through.
  const refusal = { path: '/relocate', times: 1, status: 403, error: 'The list is closed today' }
  await request.post('/test/rules', { data: refusal })
  await carry(page, 'Lend lamps to libraries?', 'Launch day')
  await page.mouse.up()
  await page.getByText('The list is closed today').waitFor()
  await page.keyboard.press('Escape')
  await expect(titles(page, 'Ideas')).toHaveText([/^A lamp/, /^Lend lamps/, /^Repair/])
  await carry(page, 'Lend lamps to libraries?', 'Launch day')
  await page.mouse.up()
  await expect(titles(page, 'To do').first()).toHaveText('Lend lamps to libraries?')
})

test.describe('on a phone', () => {
  test.use({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true })

  test('a swipe turns to the next column, and a held card is carried there', async ({ page }) => {
    const client = await page.context().newCDPSession(page)
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', x = 0, y = 0) =>
      client.send('Input.dispatchTouchEvent', { type, touchPoints: type === 'touchEnd' ? [] : [{ x, y }] })
    // 195 is half the viewport width of 390, so a column is centred when its own middle lies
    // there. It is polled because the turn takes time.
    const isCentred = (title: string) =>
      expect.poll(async () => Math.round((await middle(column(page, title)))[0])).toBe(195)

    await isCentred('(no column)')
    await touch('touchStart', 330, 500)
    // Ten moves, from 300 down to 75: a swipe of 255 pixels to the left, counted from the touch at
    // 330.
    for (let x = 300; x > 50; x -= 25) await touch('touchMove', x, 500)
    await touch('touchEnd')
    await isCentred('Ideas')

    const [x, y] = await middle(card(page, 'Lend lamps to libraries?'))
    await touch('touchStart', x, y)
    // The finger rests until the copy of the card appears. Moving sooner would be a swipe, not a
    // drag.
    await page.locator('.drag-copy').waitFor()
    // 15 pixels from the right edge, which makes the board turn while the card is held.
    await touch('touchMove', 375, y)
    await isCentred('To do')
    await touch('touchMove', 200, y)
    await touch('touchMove', 195, y)
    await expect(column(page, 'To do').locator('.drag-placeholder')).toBeVisible()
    await touch('touchEnd')
    await expect(titles(page, 'To do').filter({ hasText: 'Lend lamps' })).toBeVisible()
    // Ideas held three cards, and one has left.
    await expect(titles(page, 'Ideas')).toHaveCount(2)
  })
})
