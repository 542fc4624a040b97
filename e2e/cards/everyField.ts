/*
 * Makes a card with a field of each requested type and plays the steps of fieldCases on it.
 * cardWith sets the card up through the server and returns its route with two functions that read
 * and write stored values. fillEveryField takes that result and the pages showing the card, acts
 * on the first page, then compares the server and every page after each step.
 */
import type { Locator, Page } from '@playwright/test'
import type { Attribute, Card, FieldTypeName, Project } from '../../src/services/records.ts'
import { fieldCases } from './fieldCases'
import { type AskAs, expect, test } from '../fixture'

/**
 * The name goes into the selector unescaped, so it must not contain a double quote.
 */
export const fieldOn = (page: Page, name: string) =>
  page.locator(`.card-view [role=group][aria-label="${name}"]`)
/**
 * The locator is resolved anew at each use, so it follows whichever popup is last in the document
 * at that moment. A dialog that is fading out does not count.
 */
export const popupOn = (page: Page) =>
  page
    .locator('.drop, .cardlist-add-link-modal, [role=alertdialog]:not(.modal-leave-active)')
    .filter({ visible: true })
    .last()

export const everyType = Object.keys(fieldCases) as FieldTypeName[]

/** A new card with a field of each of these types, and the way to what the server holds in them. */
export async function cardWith(askAs: AskAs, types: FieldTypeName[]) {
  const project = await askAs<Project>('ada', 'GET /projects/spring-launch')
  const attributes = types.map((type) => ({ type, name: type, options: fieldCases[type].options }))
  const fields = await askAs<Attribute[]>('ada', `POST /projects/${project.id}/attributes`, { attributes })
  const created = await askAs<Card | Card[]>('ada', `POST /cards/${project.top_level_card_id}/children`, {
    title: 'Every field',
  })
  // The answer is one card or a list; wrapping and flattening makes a list of both.
  const [{ id, ref }] = [created].flat()
  const address = (type: string) =>
    `/cards/${id}/attributes/${fields.find(({ name }) => name === type)!.id}` as const
  // The calendar opens at the date that is held.
  if (types.includes('date')) await askAs('ben', `POST ${address('date')}`, { value: '2031-03-20' })
  return {
    route: `/p/spring-launch#${ref}`,
    // Ada reads and Ben writes, so store() is a colleague's change to a page on which Ada is
    // signed in.
    stored: (type: string) => askAs('ada', `GET ${address(type)}/value`),
    store: (type: string, value: unknown) => askAs('ben', `POST ${address(type)}`, { value }),
  }
}

/**
 * Polls after 20 and 50 ms, then every 100 ms, because there are so many checks.
 */
const soon = { intervals: [20, 50, 100] }
const holding = (text: string | RegExp): unknown =>
  typeof text === 'string' ? expect.stringContaining(text) : expect.stringMatching(text)

/** Takes every type through its widget to the server and back, on the first of the windows that show the card. */
export async function fillEveryField(
  { stored }: Awaited<ReturnType<typeof cardWith>>,
  windows: Page[],
  press: (target: Locator) => Promise<void>,
): Promise<void> {
  const [page] = windows
  // This walks the whole table, so the card must have been made with everyType.
  for (const [type, { steps }] of Object.entries(fieldCases)) {
    await test.step(type, async () => {
      let before: string | RegExp | null = null
      for (const [act, shows, holds] of steps) {
        await act({ page, field: fieldOn(page, type), popup: popupOn(page), press })
        // Undefined means that the step says nothing about the server, while null is a value to be
        // compared.
        if (holds !== undefined) await expect.poll(() => stored(type), soon).toEqual(holds)
        for (const window of windows) {
          const text = async () => (await fieldOn(window, type).textContent())?.replace(/\s+/g, ' ')
          if (shows) await expect.poll(text, soon).toEqual(holding(shows))
          else if (before) await expect.poll(text, soon).not.toEqual(holding(before))
        }
        // A later step that shows null is checked by the absence of this text. If there is no
        // earlier text either, nothing is compared.
        before = shows
      }
      // A drop left open would be taken for the popup of the next type.
      await expect.poll(() => page.locator('.drop').filter({ visible: true }).count(), soon).toBe(0)
    })
  }
}
