/*
 * Holds, for each type of field, the options to create it with and the steps that take a value
 * through its widget. A step is an act, the text then shown and, if given, the value then stored.
 * Acts are small functions of a Hand, put together from the helpers below, so the same table
 * serves mouse, thumb and keyboard. The steps of a type build on each other and must run in order.
 */
import type { Locator, Page } from '@playwright/test'
import type { FieldTypeName } from '../../src/services/records.ts'
import { expect } from '../fixture'

/** Somebody at one field of an open card, with a mouse, a keyboard or a thumb. */
export interface Hand {
  page: Page
  field: Locator
  /** The drop or dialog on top. */
  popup: Locator
  /**
   * Supplied by the caller, and the one thing that differs between the ways of input. Acts that
   * fill text or send Enter and Escape do so directly.
   */
  press: (target: Locator) => Promise<void>
}

/**
 * What the promise yields is ignored; an act fails by rejecting.
 */
type Act = (hand: Hand) => Promise<unknown>

/** What is done, what the field then shows (nothing: the earlier text is gone), and what the server then holds. */
type Step = [act: Act, shows: string | RegExp | null, stored?: unknown]

/**
 * For likes, one vote up gives 1 point, a vote down then turns it into -1, and pressing down again
 * brings the total to 0. No step would hold if it were run alone.
 */
export interface FieldCase {
  options?: Record<string, unknown>
  steps: Step[]
}

/**
 * With a string the whole name must match, in the same case. For a regular expression "exact" has
 * no effect.
 */
export const button = (within: Locator, name: string | RegExp) =>
  within.getByRole('button', { name, exact: true })
const valueButton = (field: Locator) => field.locator('button.field-value')

/**
 * For fields that show something without being touched: the step consists of its checks.
 */
const look: Act = async () => {}
/**
 * A name may contain a state, so it has to fit the moment: "Dislike 0" becomes "Dislike 1" once
 * the vote is cast.
 */
const push =
  (name: string | RegExp): Act =>
  ({ field, press }) =>
    press(button(field, name))
const clear = push('Clear')
/**
 * Needs the button that shows the value. Text fields have their input at hand while empty, which
 * is why typed() opens them from its second step on.
 */
const open: Act = ({ field, press }) => press(valueButton(field))
const inPopup =
  (name: string): Act =>
  ({ popup, press }) =>
    press(button(popup, name))
/**
 * One after the other, never at once: the locators in the hand are resolved when used, so a later
 * act finds the popup that an earlier one opened.
 */
const all =
  (...acts: Act[]): Act =>
  async (hand) => {
    for (const act of acts) await act(hand)
  }

/**
 * For a secret this is used twice, with the text in the field and the password in the popup: to
 * set it in that order, to change it with the password first.
 */
const enter =
  (text: string, where: 'field' | 'popup' = 'field'): Act =>
  async (hand) => {
    // Exactly one input may remain after hidden and read-only ones are left out, or fill() fails.
    const input = hand[where].locator('input:not([hidden], [readonly])')
    await input.fill(text)
    await input.press('Enter')
  }
/**
 * The label has to be the full text of something inside the button, so a button that holds more
 * than the label is found too.
 */
const pick =
  (label: string): Act =>
  ({ popup, press }) =>
    press(popup.getByRole('button').filter({ has: popup.page().getByText(label, { exact: true }) }))
/** Menus of several choices stay open. */
const leave: Act = ({ page }) => page.keyboard.press('Escape')

/**
 * The month is fixed and fits the date that cardWith stores, at which the calendar opens. Pressing
 * 12 twice gives an end without a start, 10 and 14 a range.
 */
const day =
  (number: number): Act =>
  ({ popup, press }) =>
    press(popup.getByRole('gridcell', { name: `March ${number}, 2031` }).first())

/**
 * An empty text is saved in the same way, and is how the content field is cleared.
 */
const write =
  (text: string): Act =>
  async ({ field, press }) => {
    await field.getByRole('textbox').fill(text)
    await press(button(field, 'Save'))
  }

const upload: Act = async ({ page, popup, press }) => {
  // The chooser may open during the press, so it is awaited from before.
  const chooser = page.waitForEvent('filechooser')
  await press(button(popup, 'Upload from your computer'))
  await (await chooser).setFiles({ name: 'notes.txt', mimeType: 'text/plain', buffer: Buffer.from('Hello') })
}

/**
 * Enters a value, replaces it through the opened field and clears it. Stored and shown value
 * default to the second text and are given where they differ: "12.5" is stored as the number 12.5,
 * and the url is stored as a pair of which "Shop" is shown.
 */
const typed = (first: string, second: string, stored: unknown = second, shown = second): FieldCase => ({
  steps: [
    [enter(first), first],
    [all(open, enter(second)), shown, stored],
    [clear, null, null],
  ],
})

/**
 * Like typed(), but from a menu, and emptied by its "[No value]" entry. For size that is M, then
 * XL, then null.
 */
const picked = (first: string, second: string, stored: unknown, options = {}): FieldCase => ({
  options,
  steps: [
    [all(open, pick(first)), first],
    [all(open, pick(second)), second, stored],
    [all(open, pick('[No value]')), null, null],
  ],
})

/**
 * One step without an expected stored value, so the server is not asked.
 */
const shown = (text: string | RegExp, options = {}): FieldCase => ({ options, steps: [[look, text]] })
/**
 * The search names these two cards, so the card field has one to pick first and one to replace it
 * with.
 */
const [photo, boxes] = ['Photograph the three colours', 'Order 400 sample boxes']
const search = `project="Spring launch" ("${photo}" or "${boxes}")`
/**
 * Compares the named properties and lets the server's object have others.
 */
const having = (fields: object) => expect.objectContaining({ ...fields })

/** A new type of fields has no place in this table until it has a row. Each field is named after its type. */
export const fieldCases: Record<FieldTypeName, FieldCase> = {
  text: typed('Oak', 'Walnut'),
  email: typed('a@example.com', 'b@example.com'),
  phone: typed('555 0100', '555 0199'),
  skype_username: typed('lang', 'lang.glas'),
  url: typed('https://example.com', 'Shop https://shop.example', ['Shop', 'https://shop.example'], 'Shop'),
  number: typed('7', '12.5', 12.5),
  time: typed('1:30', '2:45:10'),
  location: typed('Hamburg', 'Rotterdam'),
  content: {
    steps: [
      [all(push('Click to add a content'), write('First words')), 'First words', 'First words'],
      [all(push('Edit'), write('')), null, null],
    ],
  },
  encrypted_text: {
    steps: [
      [all(enter('4711'), enter('sesame', 'popup')), '***********', expect.stringMatching(/^[0-9a-f]{8}$/)],
      [
        all(open, enter('sesame', 'popup'), enter('081500')),
        '***********',
        expect.stringMatching(/^[0-9a-f]{12}$/),
      ],
      [clear, null, null],
    ],
  },
  bool: {
    steps: [true, false].map((isOn) => [({ field, press }) => press(field.getByRole('switch')), /Yes/, isOn]),
  },
  date: {
    steps: [
      [all(open, day(12), day(12)), 'March 12, 2031', { start: null, end: '2031-03-12' }],
      [
        all(open, day(10), day(14)),
        'March 10, 2031 - March 14, 2031',
        { start: '2031-03-10', end: '2031-03-14' },
      ],
      [clear, null, null],
    ],
  },
  size: picked('M', 'XL', 'XL'),
  remote_choice: picked('Belgium', 'Germany', [['de', 'Germany']], {
    url: 'https://data.example.com/countries',
  }),
  card: picked(photo, boxes, [expect.any(Number), boxes], { search }),
  choice: {
    options: { items: ['Ship', 'Rail', 'Air'], multi: true },
    steps: [
      [all(open, pick('Ship'), pick('Air')), /Ship\s*Air/],
      [pick('Ship'), 'Air', [['Air', 'Air']]],
      [pick('[No value]'), null, null],
    ],
  },
  members: {
    steps: [
      [all(open, pick('Chiara Conti')), 'Chiara Conti', [having({ display_name: 'Chiara Conti' })]],
      [all(pick('Chiara Conti'), leave), null, null],
    ],
  },
  group_type: {
    steps: [
      [all(push('Add'), enter('Fragile', 'popup')), 'Fragile'],
      [all(leave, push('Remove Fragile')), null],
    ],
  },
  group_type_multiple_choice: {
    steps: [
      [all(open, enter('Brass', 'popup')), 'Brass'],
      [all(open, enter('Steel', 'popup')), /^(?!.*Brass).*Steel/],
      [all(open, pick('None')), null],
    ],
  },
  labels: {
    steps: [
      [enter('c++'), 'c++', [['c++', null]]],
      [push('Remove c++'), null, null],
    ],
  },
  indicators: {
    steps: [
      [all(open, inPopup('bell')), /^(?!.*Empty)/, [['bell', null]]],
      [all(open, inPopup('bell')), 'Empty', null],
    ],
  },
  likes: {
    steps: [
      [push('Like 0'), 'Voters: 1', having({ points: 1 })],
      [push('Dislike 0'), 'Voters: 1', having({ points: -1 })],
      [push('Dislike 1'), 'Voters: 0', having({ total: 0 })],
    ],
  },
  files: {
    steps: [
      [all(push('Attach files'), upload), 'notes.txt', [having({ name: 'notes.txt' })]],
      [all(push('Attach files'), enter('https://example.com/plan.pdf', 'popup')), 'plan.pdf'],
      [
        all(push('Options of plan.pdf'), pick('Delete'), inPopup('OK')),
        null,
        [having({ name: 'notes.txt' })],
      ],
    ],
  },
  relationships: {
    options: { search },
    steps: [
      [all(push('Add'), pick(boxes)), boxes, [having({ title: boxes })]],
      [push(`Remove ${boxes}`), null, null],
    ],
  },
  formula: {
    options: { query: '6 * 7' },
    steps: [
      [look, '42'],
      [all(open, ({ popup }) => popup.getByRole('textbox').first().fill('6 * 9'), inPopup('Save')), '54', 54],
    ],
  },
  remote_action_btn: {
    options: { url: 'https://data.example.com/list' },
    steps: [[push('Perform action'), /Rotterdam\s*Antwerp/, having({ status: 'success' })]],
  },
  remote_value: shown(/In stock\s*128/, { url: 'https://data.example.com/dictionary' }),
  __state__: shown('Undecided'),
  __project__: shown('Spring launch'),
  header: shown('header'),
  statictext: shown('statictext'),
  separator: { steps: [[({ field }) => field.getByRole('separator').waitFor(), null]] },
  spacer: { steps: [[({ field }) => field.locator('.attribute-type-spacer').waitFor(), null]] },
}
