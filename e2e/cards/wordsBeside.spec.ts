/*
 * Types whole words where the focus lies beside a field and checks that no card is completed,
 * moved or archived by the shortcuts among their letters. `places` leads the focus from one spot
 * to the next, and the first test types the same text at each, comparing the cards on the server
 * before and after. A last step shows that a single letter does act on a card. The second test
 * covers comments, where typing after Escape goes on with the text.
 */
import type { Page } from '@playwright/test'
import type { Card } from '../../src/services/records.ts'
import { expect, test } from '../fixture'

const column = (page: Page) => page.getByRole('region', { name: 'To do', exact: true })
const row = (page: Page) => page.locator('.table-view-row', { hasText: 'Collect quotes' })
const field = (page: Page, name: string) =>
  page.locator('.card-view').getByRole('group', { name, exact: true })

/**
 * One after the other; keys to be held together are written as one, such as "Control+Enter".
 */
async function press(page: Page, ...keys: string[]): Promise<void> {
  for (const key of keys) await page.keyboard.press(key)
}

/** Each leaves the focus beside a field. */
const places: Record<string, (page: Page) => Promise<void>> = {
  "a column's head": (page) => column(page).locator('.card-list-counter').focus(),
  "a menu's button": (page) =>
    column(page)
      .getByRole('button', { name: /^Settings/ })
      .focus(),
  'a button on a tile': (page) => column(page).locator('.card-tile button').first().focus(),
  'the name of a column that has been typed': async (page) => {
    await column(page).getByRole('heading').click()
    await press(page, 'Enter')
    await expect(column(page).getByRole('heading')).toBeFocused()
  },

  'a cell whose editor has closed': async (page) => {
    // From here on the places build on each other: the next two start from the focus in this cell,
    // and later ones need the table and the card opened from it. They can't be reordered or run
    // alone.
    await page.getByText('Everything').click()
    await row(page).locator('.is-number').click()
    await expect(page.getByRole('dialog').locator('input')).toBeFocused()
    // The 7 is looked for again as the Cost on the open card.
    await press(page, '7', 'Enter')
    await expect(row(page).locator('.is-number')).toBeFocused()
  },
  'the next cell': (page) => press(page, 'ArrowRight'),
  'the cell after that, by Tab': (page) => press(page, 'Tab'),
  'a title that has been typed': async (page) => {
    await row(page).getByRole('rowheader').click()
    // The row is still found afterwards, as its locator asks for part of the title.
    await press(page, 'End', '!', 'Enter')
    await expect(row(page).getByRole('rowheader')).toBeFocused()
  },

  'a value whose editor has closed': async (page) => {
    // Starts from the title of the previous place: Escape leaves it for the row, and Enter opens
    // the card.
    await press(page, 'Escape', 'Enter')
    await field(page, 'Cost').getByRole('button', { name: '7' }).click()
    await press(page, '8', 'Enter')
    await expect(field(page, 'Cost').getByRole('button', { name: '8' })).toBeFocused()
  },
  'a value that was left as it is': async (page) => {
    await field(page, 'Owner').locator('.field-value').click()
    // Escape must meet the open list; pressed too early, it would go to the card.
    await expect(page.locator('.drop input')).toBeFocused()
    await press(page, 'Escape')
    await expect(field(page, 'Owner').locator('.field-value')).toBeFocused()
  },
  "a field's menu": (page) =>
    field(page, 'Cost')
      .getByRole('button', { name: /^Options/ })
      .focus(),
  'the button behind a comment': async (page) => {
    await page.getByText('Write a comment').click()
    await press(page, 'a', 'Tab')
    await expect(page.getByRole('button', { name: 'Comment', exact: true })).toBeFocused()
  },
}

test('a word that is typed beside its field acts on no card', async ({ page, signInAs, askAs }) => {
  // One string for each card, so that they compare by value. Titles and costs are left out because
  // the places themselves change them.
  const states = async () => {
    const cards = await askAs<Card[]>('ada', 'GET /projects/spring-launch/cards')
    return cards.map(({ id, state, is_archived }) => [id, state, is_archived].join())
  }
  await signInAs('ada', '/p/spring-launch')
  const before = await states()
  for (const [place, reach] of Object.entries(places))
    await test.step(place, async () => {
      await reach(page)
      // A handle keeps this very element, so one that was drawn anew in its place would be noticed
      // too.
      const focused = await page.evaluateHandle(() => document.activeElement)
      // With the keys that complete, rename, archive and delete cards, and those that press what has the focus.
      await page.keyboard.type('exercise #1\n')
      // Questions and fields that open would have taken the focus.
      expect(await focused.evaluate((element) => element === document.activeElement)).toBe(true)
    })
  expect(await states()).toEqual(before)

  // Counts a card whether its entry has changed or is gone from the list, so archiving one gives 1
  // either way.
  const changed = async () => {
    const now = await states()
    return before.filter((state) => !now.includes(state))
  }
  await test.step('nor does it on the card itself, where single letters do', async () => {
    // The first leaves the comment, the second the card, and the focus returns to its row.
    await press(page, 'Escape', 'Escape')
    await expect(row(page)).toBeFocused()
    await page.keyboard.type('the printer is late\n')
    await expect(row(page)).toBeFocused()
    expect(await changed()).toEqual([])

    // The same letter occurs in the words typed above, where it did nothing; alone, it asks
    // whether to archive.
    await press(page, 'ArrowDown', 'e')
    await expect(page.getByRole('alertdialog')).toContainText('archive')
    await press(page, 'Enter')
    await expect.poll(changed).toHaveLength(1)
  })
})

test('Escape leaves a comment, and who types on goes on with it', async ({ page, signInAs }) => {
  await signInAs('ada', '/p/spring-launch#1')
  const editor = page.getByRole('textbox', { name: 'Comment' })
  // The first Escape closes just the menu of styles, the second the editor. Typing then has to
  // open it again with the text kept and the caret at its end.
  const leaveAndGoOn = async (pause = 0) => {
    await expect(editor).toBeFocused()
    await page.keyboard.type('Tell them')
    await page.getByTitle('Styles').click()
    await press(page, 'Escape')
    await expect(editor).toBeFocused()
    await press(page, 'Escape')
    await expect(editor).toHaveCount(0)
    await page.waitForTimeout(pause)
    await page.keyboard.type(' the price')
    // Anchored at the end alone, since in the second round the comment already holds text.
    await expect(editor).toHaveText(/Tell them the price$/)
  }
  await page.getByText('Write a comment').click()
  await leaveAndGoOn()
  await press(page, 'Control+Enter')
  const sent = page.locator('.card-comment', { hasText: 'Tell them the price' })
  await sent.getByRole('button', { name: 'Edit' }).click()
  // Waits for more than a second before typing on, which must make no difference.
  await leaveAndGoOn(1100)

  await press(page, 'Escape', 'Escape')
  await expect(page.locator('.card-view')).toHaveCount(0)
})
