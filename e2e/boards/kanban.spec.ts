/*
 * Moves and types cards on the board while something gets in the way: a colleague, a slow or
 * refusing server, a small screen. `carry` takes a card with the mouse and leaves it held, so that
 * a test can let something happen before it releases the button. `benMoves` is such an event, made
 * on the server alone. On a phone, `fingerOn` takes the place of the mouse. Many tests reload at
 * the end, because the page may show an order that the server never got.
 */
import type { Locator, Page } from '@playwright/test'
import type { Card, CardModel, Project } from '../../src/services/records'
import { type AskAs, expect, phone, test } from '../fixture'
import { fingerOn } from '../hand'

test.beforeEach(({ signInAs }) => signInAs('ada', '/p/spring-launch'))

const column = (page: Page, title: string) => page.getByRole('region', { name: title, exact: true })
const titles = (page: Page, of: string) => column(page, of).locator('.card-tile .title')
/**
 * Matches a part of the text, so the title given must not occur in a second tile when the card is
 * to be carried.
 */
const card = (page: Page, title: string) => page.locator('.card-tile', { hasText: title })

/**
 * `down` shifts the point from the middle; a negative value goes up. A target that is not visible
 * has no box, and the test ends there.
 */
async function middle(target: Locator, down = 0): Promise<[x: number, y: number]> {
  const { x, y, width, height } = (await target.boundingBox())!
  return [x + width / 2, y + height / 2 + down]
}

/**
 * A name can occur several times on the page, even in hidden places; the first visible one is
 * taken.
 */
const openView = (page: Page, name: string) =>
  page.getByText(name, { exact: true }).filter({ visible: true }).first().click()

/** Takes a card and holds it over another one. */
async function carry(page: Page, title: string, over: string): Promise<void> {
  const [x, y] = await middle(card(page, title))
  await page.mouse.move(x, y)
  await page.mouse.down()
  // A short way first, so that the card is taken up before the long way begins.
  await page.mouse.move(x, y + 10)
  // The goal is measured now, after the card was taken up, because the tiles may have made room.
  // Twelve pixels above the middle means the upper half of the tile, so the card lands before it.
  await page.mouse.move(...(await middle(card(page, over), -12)), { steps: 5 })
}

/** Ben moves a card to the top of the column that holds another one. */
async function benMoves(askAs: AskAs, title: string, beside: string): Promise<void> {
  const { top_level_card: board } = await askAs<{ top_level_card: Card }>(
    'ben',
    'GET /projects/spring-launch',
  )
  const cards = await askAs<Card[]>('ben', `GET /cards/${board.id}/children?per_page=100`)
  // Looks among the children of the board's own card. A title that is not there fails at the next
  // use, because nothing checks for it.
  const named = (name: string) => cards.find((one) => one.title === name)!
  await askAs('ben', `POST /cards/${named(title).id}/relocate`, {
    parent_id: board.id,
    group_id: [named(beside).groups[0].id],
    position: 0,
  })
}

test('cards are typed one after another and moved, while a colleague moves others', async ({
  page,
  askAs,
}) => {
  await column(page, 'Ideas').getByRole('button', { name: 'Add card' }).click()
  await page.keyboard.type('Lamp for boats')
  await page.keyboard.press('Enter')
  // Stops within a word. The rest is typed after Ben's move has arrived, so a redraw that loses
  // the field or its text would show in the title.
  await page.keyboard.type('Lamp for te')
  await benMoves(askAs, 'Brief the call centre', 'Lend lamps to libraries?')
  await expect(titles(page, 'Ideas').first()).toHaveText('Brief the call centre')
  await page.keyboard.type('nts')
  await page.keyboard.press('Enter')
  // Enter has opened a field for yet another card; Escape closes it.
  await page.keyboard.press('Escape')
  await expect(titles(page, 'Ideas').last()).toHaveText('Lamp for tents')

  await carry(page, 'Lamp for boats', 'Lend lamps to libraries?')
  await benMoves(askAs, 'Compare three couriers', 'Lend lamps to libraries?')
  // Ada still holds her card while the column grows at the top. What is under the mouse has moved,
  // and the drop must go by the column as it is now.
  await expect(titles(page, 'Ideas').first()).toHaveText('Compare three couriers')
  await page.mouse.up()
  // Ben's later card is on top of his earlier one, `Lamp for boats` stands before the card it was
  // held over, and `Lamp for tents` is still last, where it was typed.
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
  await page.reload()
  await expect(titles(page, 'Ideas')).toHaveText(ideas)
})

test('a press that ends the typing of a card does what it is for', async ({ page }) => {
  await column(page, 'Ideas').getByRole('button', { name: 'Add card' }).click()
  // The press first takes the focus from the open field, which ends the typing. The button must
  // outlast that, or its click is lost.
  await page.getByRole('button', { name: 'Add new column' }).click()
  await expect(page.locator('.board-add-group input')).toBeFocused()
})

test('a refused drop returns the card, says why, and the next one works', async ({
  page,
  request,
  askAs,
}) => {
  const refusal = { path: '/relocate', times: 1, status: 403, error: 'The list is closed today' }
  // Applies once, so the same drop can succeed when it is repeated below.
  await request.post('/test/rules', { data: refusal })
  await carry(page, 'Lend lamps to libraries?', 'Launch day')
  await page.mouse.up()
  await page.getByText('The list is closed today').waitFor()
  await page.keyboard.press('Escape')
  // All three in their old order: the refused card is neither missing nor at the end.
  await expect(titles(page, 'Ideas')).toHaveText([/^A lamp/, /^Lend lamps/, /^Repair/])
  await carry(page, 'Lend lamps to libraries?', 'Launch day')
  await page.mouse.up()
  await expect(titles(page, 'To do').first()).toHaveText('Lend lamps to libraries?')

  // The id is fetched before the card is taken, so nothing but the deletion happens while it is
  // held.
  const cards = await askAs<Card[]>('ben', 'GET /projects/spring-launch/cards')
  await carry(page, 'Lend lamps to libraries?', 'Repair evenings in the shops')
  await askAs('ben', `DELETE /cards/${cards.find(({ title }) => title === 'Lend lamps to libraries?')!.id}`)
  await page.mouse.up()
  await expect(page.getByRole('alertdialog', { name: 'This card has been deleted' })).toBeVisible()
})

test('a card that is taken while another one is being saved is in the hand right after that', async ({
  page,
  request,
}) => {
  // Holds back the first answer for 1.5 seconds, during which the second card is taken.
  await request.post('/test/rules', { data: { path: '/relocate', times: 1, delay: 1500 } })
  await carry(page, 'Launch day', 'Lend lamps to libraries?')
  await page.mouse.up()
  // `Launch day` is already looked for at its new place, which the page shows without waiting for
  // the server.
  await carry(page, 'Safety certificate arrives', 'Launch day')
  const ideas = [/^A lamp/, 'Launch day', /^Lend lamps/, /^Repair/]
  // The limit is shorter than the delay of the answer, so the order may not depend on it.
  await expect(titles(page, 'Ideas')).toHaveText(ideas, { timeout: 1000 })
  await page.locator('.drag-copy').waitFor()
  // Listens before the button is released, or a quick answer would be missed. The copy in the hand
  // has appeared by now, so the first move is over and this is the second one's answer.
  const answered = page.waitForResponse(/relocate/)
  await page.mouse.up()
  await answered
  await page.reload()
  // Put in at index 1: after `A lamp`, and before `Launch day`, over which it was held.
  await expect(titles(page, 'Ideas')).toHaveText(ideas.toSpliced(1, 0, 'Safety certificate arrives'))
})

test('a card that is typed among those without a value stays there', async ({ page, askAs }) => {
  const project = await askAs<Project>('ada', 'GET /projects/spring-launch')
  const models = await askAs<CardModel[]>('ada', 'GET /projects/spring-launch/models')
  // Attributes belong to card models, so all models are searched for the one to group by.
  const effort = models.flatMap(({ attributes }) => attributes).find(({ name }) => name === 'Effort')!
  await askAs('ada', 'POST /views', {
    ...{ project_id: project.id, name: 'By effort', mode: 'kanban' },
    group_by: [{ type: 'attribute', id: effort.id }],
    mode_options: { showUngroupedCards: true },
  })
  await openView(page, 'By effort')
  const list = column(page, '(no effort)')
  await list.getByRole('button', { name: 'Add card' }).click()
  await page.keyboard.type('Lamp for boats')
  const answered = page.waitForResponse(/children/)
  await page.keyboard.press('Enter')
  await expect(card(page, 'Lamp for boats')).toBeVisible()
  // A reload before the answer could break off the request, and the card would be missing for the
  // wrong reason.
  await answered
  await page.reload()
  await expect(list.locator('.card-tile', { hasText: 'Lamp for boats' })).toBeVisible()
})

test('sub-cards open in each tile by itself, and below a mirror they have an address', async ({ page }) => {
  await openView(page, 'Who does what')
  const counters = card(page, 'Product page for the Halo lamp').locator('.js-toggle-children')
  // The view shows this card in two places. Opening the first must leave the second closed, so the
  // sub-card is counted once and then twice.
  await expect(counters).toHaveCount(2)
  const subCard = page.getByText('Translate into German and French')
  await counters.first().click()
  await expect(subCard).toHaveCount(1)
  await counters.last().click()
  await expect(subCard).toHaveCount(2)

  await page.goto('/#/p/notebook')
  // The step before changes nothing but the hash; the reload makes the page start anew from the
  // notebook's address.
  await page.reload()
  await subCard.click()
  await expect(page).toHaveTitle(/Translate into/)
  // Nothing but the address can lead back to the sub-card after this.
  await page.reload()
  await expect(page.getByRole('dialog')).toContainText('Translate into German and French')
})

test('after a lane is renamed, the keyboard goes on from its title', async ({ page }) => {
  await openView(page, 'By team')
  await page.locator('.swimlane-header .card-list-title.is-editable').first().click()
  await page.getByRole('textbox', { name: 'Title' }).fill('Night shift')
  await page.keyboard.press('Enter')
  // The text box that had the focus is gone after Enter. Without care for that, the focus would
  // fall back to the document.
  await expect(page.getByRole('heading', { name: 'Night shift' })).toBeFocused()
})

test('in the list, a card is typed and carried to the next group', async ({ page }) => {
  await openView(page, 'Only the main board')
  // The key `c` needs a list that is already there to type into.
  await page.locator('.list-view').getByRole('article').first().waitFor()
  await page.keyboard.press('c')
  await page.keyboard.type('Lamp for boats')
  await page.keyboard.press('Enter')
  await page.keyboard.press('Escape')
  // Waits for the tile to carry its `.ref` before it is moved.
  await card(page, 'Lamp for boats').locator('.ref').waitFor()
  await carry(page, 'Lamp for boats', 'Safety certificate arrives')
  const answered = page.waitForResponse(/relocate/)
  await page.mouse.up()
  await answered
  // Held over the upper half of the group's first card, it becomes the first itself.
  await expect(titles(page, 'Engineering').first()).toHaveText('Lamp for boats')
})

test.describe('on a phone', () => {
  // Holds for the outer `beforeEach`, too, so the board is opened at this size from the beginning.
  test.use(phone)

  test('a column is moved by one place', async ({ page }) => {
    const finger = await fingerOn(page)
    const heads = page.locator('.kanban .card-list-title')
    // Waits for the last column, because `allTextContents` takes what is there at that moment and
    // does not wait.
    await expect(heads.last()).toHaveText('In the shops')
    const [first, second, ...others] = await heads.allTextContents()
    const [, y] = await middle(heads.first())
    await finger.press(60, y)
    // A resting finger picks the column up after a while; moving earlier would scroll the board.
    await page.locator('.drag-copy').waitFor()
    for (let x = 80; x <= 240; x += 20) await finger.move(x, y)
    await finger.letGo()
    // The first two have changed places and the others have not moved, although the finger went
    // 180 pixels.
    await expect(heads).toHaveText([second, first, ...others])
  })

  test('the first card of a new column is typed in sight, however late the column is saved', async ({
    page,
    request,
  }) => {
    await request.post('/test/rules', { data: { path: 'groups', method: 'POST', times: 1, delay: 3000 } })
    await page.getByRole('button', { name: 'Add new column' }).tap()
    await page.keyboard.type('Printing')
    await page.keyboard.press('Enter')
    const field = page.getByPlaceholder('Name your new card...')
    await field.waitFor()
    // Thirteen keys, 60 ms apart, take about 0.8 of the 3 seconds that the column needs to be
    // saved.
    await page.keyboard.type('Call the mill', { delay: 60 })
    await expect(field).toBeInViewport({ ratio: 1, timeout: 500 })
  })

  test('the notice about swimlanes goes with their view', async ({ page }) => {
    const notice = page.getByText('You cannot display swimlanes on a small screen')
    const sidebar = page.getByRole('button', { name: 'Menu', exact: true })
    await sidebar.tap()
    await openView(page, 'By team')
    await expect(notice).toBeVisible()
    await sidebar.tap()
    await openView(page, 'Only the main board')
    // The new view has to be there first, so that the notice is judged beside it and not during
    // the change.
    await page.locator('.list-view').waitFor()
    await expect(notice).toBeHidden()
  })

  test('a swipe turns to the next column, and a held card is carried there and stays in view', async ({
    page,
  }) => {
    const finger = await fingerOn(page)
    // The board must not go back to the card that was opened last.
    await card(page, 'Repair evenings').tap()
    await page.locator('.card-view').waitFor()
    await page.goBack()
    // Centred means that the middle of the column is less than 2 pixels from x = 195. Polled,
    // because the board is still gliding after a swipe.
    const isCentred = (title: string, timeout?: number) =>
      expect
        .poll(async () => Math.abs((await middle(column(page, title)))[0] - 195), { timeout })
        .toBeLessThan(2)

    const swipe = async (from: number, step: number) => {
      // Sent together: a finger that rests while a busy machine answers would pick up the card below it.
      await Promise.all([finger.press(from, 500), finger.move(from + step, 500)])
      // Together with the first step, eleven in all: from 330 by -25 each, the finger ends at 55.
      for (let steps = 2; steps <= 11; steps++) await finger.move(from + steps * step, 500)
      await finger.letGo()
    }
    /** A browser that is short of time may take a swipe for a tap. */
    const turnTo = (title: string, ...way: Parameters<typeof swipe>) =>
      expect(async () => {
        // Done again if the column is not centred within 5 seconds.
        await swipe(...way)
        await isCentred(title, 5000)
      }).toPass()
    await isCentred('Ideas')
    await turnTo('To do', 330, -25)
    await turnTo('Ideas', 60, 25)

    const [x, y] = await middle(card(page, 'Lend lamps to libraries?'))
    await finger.press(x, y)
    await page.locator('.drag-copy').waitFor()
    // At the edge, a page turns every second: the finger leaves it as soon as the first one does.
    const turning = page.evaluate(
      () =>
        new Promise<void>((turns) =>
          addEventListener('scroll', () => turns(), { capture: true, once: true }),
        ),
    )
    await finger.move(375, y)
    // The listener was ordered before the finger reached the edge, so the first scroll is not
    // missed. It captures, because the scroll event of an element does not bubble up to the
    // window.
    await turning
    await finger.move(200, y)
    await isCentred('To do')
    // The board has moved beneath a resting finger. A small move gives it a new position to place
    // the card by.
    await finger.move(195, y)
    await expect(column(page, 'To do').locator('.drag-placeholder')).toBeVisible()
    await finger.letGo()
    await expect(titles(page, 'To do').filter({ hasText: 'Lend lamps' })).toBeVisible()
    // One of the three cards has left, so the carried one is not shown in both columns.
    await expect(titles(page, 'Ideas')).toHaveCount(2)
    await isCentred('To do')
  })
})

test.describe('on an upright tablet', () => {
  // The viewport comes after the spread, so it replaces the one in `phone`, while the other
  // settings stay.
  test.use({ ...phone, viewport: { width: 820, height: 1180 } })

  test('the sidebar folds', async ({ page }) => {
    const fold = page.getByRole('button', { name: 'Fold the sidebar' })
    // Playwright takes an element with opacity 0 for visible, so the opacity itself is checked: a
    // finger cannot hover to bring the button out.
    await expect(fold).toHaveCSS('opacity', '1')
    await fold.tap()
    await expect(page.getByRole('button', { name: 'Unfold the sidebar' })).toBeVisible()
  })
})
