/*
 * Mounts the table view in a real browser page, because the checks need true layout, focus,
 * scrolling and key presses. The tests share the app's stores: `beforeEach` empties those of cards
 * and groups and puts back one group, `addCard` fills it, and `mount` builds the table around
 * whatever is stored. Later changes go straight to the stores, and the tests then wait for the
 * page to follow. `mount` also sets the `app` that `afterEach` unmounts, so a test has to call it
 * once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h, nextTick, type App } from 'vue'
import '@/styles/tokens.css'
import { inGroup, makeCard, makeGroup } from '@/app/card/store/fixtures'
import { ModelAttributeGroup } from '@/app/card-models/ModelAttributeGroup'
import { followTyping } from '@/app/common/layers/typing'
import { defineBundle } from '@/app/common/lazy/bundles'
import { services } from '@/app/registry'
import { fillStores, standInForBoard } from '@/gallery/examples/cards'
import type { Attribute, Card } from '@/services/records'
import '@/app/card-groups/withCards'
import '@/app/card/withCards'
import { provideCardSource } from '../cardSource'
import { levelOfType, testSource } from '../testSource'
import type { TableColumn, TableHost } from './tableHost'
import TableView from './TableView.vue'

standInForBoard(() => {})
fillStores()
defineBundle('cards', () => Promise.resolve({ default: [] }))
const { cardActions, cardGroupStore, cardModal, cardStore, rolePermissions } = services

let app: App
beforeEach(() => {
  localStorage.clear()
  cardStore.clear()
  cardGroupStore.clear()
  // Type 1 is the type that `mount` makes its level of, and group 1 is where `addCard` puts cards
  // unless told otherwise.
  cardGroupStore.upsert(makeGroup(1, { type_id: 1, title: 'Stage 1' }))
  vi.spyOn(rolePermissions, 'isAllowedInProject').mockReturnValue(true)
})
afterEach(() => {
  app.unmount()
  document.body.replaceChildren()
  vi.restoreAllMocks()
})

/**
 * Without a second argument all cards have the field. Pass a function that answers an empty list
 * for a column whose field the cards lack.
 */
const columnOf = (field: Attribute, fieldsOf: TableColumn['fieldsOf'] = () => [field]): TableColumn => ({
  id: field.id,
  name: field.name,
  label: field.name,
  fields: [field],
  fieldsOf,
})

function mount(columns: TableColumn[] = []): HTMLElement {
  const host: TableHost = {
    columns,
    widthsKey: 'widths',
    canMoveColumns: false,
    hasColumnMenus: true,
    moveColumns() {},
    hideColumn() {},
    addColumnMenu: () => ({ config: [] }),
    showsComments: true,
    showsChildren: true,
    opensByTitle: true,
  }
  app = createApp({
    setup() {
      // The test source refuses editing by default, so it is switched on here.
      provideCardSource(testSource([levelOfType(1, 'Stage')], { canEditCards: true }))
      // The fixed size makes the table scroll: hundreds of rows or ten columns don't fit into it.
      return () => h(TableView, { host, style: 'width: 700px; height: 400px' })
    },
  })
  app.mount(document.body.appendChild(document.createElement('main')))
  return document.querySelector('.table-view')!
}

const addCard = (id: number, fields: Partial<Card> = {}) =>
  cardStore.upsert(makeCard(id, { ref: id, title: `Part ${id}`, groups: [inGroup(1, id, 1)], ...fields }))
/**
 * Without `exact`, "Part 1" would also find "Part 10" and "Part 100".
 */
const title = (id: number) => page.getByText(`Part ${id}`, { exact: true })

test('a row keeps its open editor while the table scrolls far away and other cards change', async () => {
  const cards = Array.from({ length: 500 }, (_, index) => addCard(index + 1))
  // Answers at once with the unchanged card, so the save counts as done while the store keeps the
  // old title.
  const update = vi.spyOn(cardActions, 'update').mockImplementation((card, _changes, done) => done?.(card))
  const table = mount()
  await title(2).click()
  await userEvent.keyboard('Half typed')

  table.scrollTop = table.scrollHeight
  await expect.element(title(500)).toBeInTheDocument()
  // Of 500 rows only a few are in the document, so the row being edited is far outside what is
  // drawn for this place.
  expect(table.querySelectorAll('.table-view-row').length).toBeLessThan(40)
  // One card goes from above the edited row and one changes below it. Neither may cost the editor
  // its text or focus.
  cardStore.remove(cards[0])
  cardStore.update(cards[499], { title: 'Part 501' })
  await expect.element(title(501)).toBeInTheDocument()

  // These keys go to whatever has focus. A single call with the joined text shows that the editor
  // lived on and that nothing was saved halfway.
  await userEvent.keyboard(' and done{Enter}')
  await expect
    .poll(() => update.mock.calls.map(([card, changes]) => [card.id, changes]))
    .toEqual([[2, { title: 'Half typed and done' }]])
})

test('by keyboard, the button of a column comes out from under what stays beside it', () => {
  mount(Array.from({ length: 9 }, (_, id) => columnOf({ id, name: `Cost ${id}`, type: 'number' })))
  const buttons = [...document.querySelectorAll<HTMLElement>('.table-view-header-menu')]
  // Forwards and then backwards, so that buttons come into sight from either side.
  for (const button of [...buttons, ...buttons.toReversed()]) {
    button.focus()
    const { x, y, width, height } = button.getBoundingClientRect()
    // The topmost element at the middle of the button must belong to it; if something covered the
    // button, that would be found instead. The label tells which column failed.
    expect(button.contains(document.elementFromPoint(x + width / 2, y + height / 2)), button.ariaLabel!).toBe(
      true,
    )
  }
})

test('a number goes on being typed where a colleague moves its card, and is offered when that leaves the table', async () => {
  // Only records the values, so no number ever reaches a card.
  const set = vi.spyOn(ModelAttributeGroup.prototype, 'setObjAttribute').mockImplementation(() => {})
  const offer = vi.spyOn(services.swalService, 'confirm').mockResolvedValue()
  cardGroupStore.upsert(makeGroup(2, { type_id: 1, title: 'Stage 2' }))
  const [card, other] = [1, 2, 3].map((id) => addCard(id))
  mount([columnOf({ id: 5, name: 'Cost', type: 'number' })])
  followTyping()
  const costOf = (title: string) => page.getByRole('row', { name: title }).getByRole('cell').last()
  const edit = async (title: string, typed: string) => {
    await costOf(title).click()
    // Keys pressed before the editor has focus would be lost.
    await expect.poll(() => document.activeElement).toHaveClass('inline-text')
    await userEvent.keyboard(typed)
  }
  const move = async (stage: number) => {
    cardStore.relocate(card, cardGroupStore.get(stage))
    // Waits until the row stands in its new group, so that the next step doesn't act on the old
    // place.
    await expect
      .element(page.getByRole('rowgroup', { name: `Stage ${stage}` }).getByText('Part 1'))
      .toBeVisible()
  }

  await edit('Part 1', '123')
  // There and back with the editor open. The keys that follow complete the same number, which is
  // saved once as 12345.
  for (const stage of [2, 1]) await move(stage)
  await userEvent.keyboard('45{Enter}')
  await move(2)
  await expect.element(costOf('Part 1')).toHaveFocus()

  await move(1)
  await edit('Part 2', '67')
  // Part 2 is gone before its 67 is saved, yet the value is still written when the editor is left.
  cardStore.remove(other)
  // The click leaves a number that is complete.
  await edit('Part 1', '8')
  // Here the number is still being typed when its card goes. The 8 is therefore offered in a
  // dialog and is missing from the saved values below.
  cardStore.remove(card)
  await expect
    .poll(() => offer.mock.lastCall, { timeout: 3000 })
    .toContainEqual(expect.objectContaining({ text: '8' }))
  expect(set.mock.calls.map(([, , value]) => value)).toEqual(['12345', '67'])
  await expect.element(costOf('Part 3')).toHaveFocus()
})

test('the last column shows when the table is scrolled there', async () => {
  addCard(1, { attributes: [{ id: 9, name: 'Field 9', type: 'text', value: 'The end' }] })
  const table = mount(
    Array.from({ length: 10 }, (_, id) => columnOf({ id, name: `Field ${id}`, type: 'text' })),
  )
  const last = page.getByText('The end')
  // The last column has to be drawn before the scroll, or `scrollWidth` would not yet count it.
  await expect.element(last).toBeInTheDocument()

  table.scrollLeft = table.scrollWidth
  const { right, top } = last.element().getBoundingClientRect()
  // Looks just inside the right edge of the text. What is clipped away is not found by
  // `elementFromPoint`, and the clipping follows the scroll event, hence the polling.
  await expect.poll(() => document.elementFromPoint(right - 3, top + 10)).toBe(last.element())
})

test('a group may come while a row is selected', async () => {
  addCard(1)
  mount()
  await expect.element(title(1)).toBeInTheDocument()
  await userEvent.keyboard('{ArrowDown}')
  cardGroupStore.upsert(makeGroup(2, { type_id: 1, title: 'Stage 0', position: -1 }))
  addCard(2)
  await expect.element(title(2)).toBeInTheDocument()
  // The selection belongs to the card and not to a row number, so it stays on Part 1 when rows are
  // added.
  expect(document.querySelector('.selected')).toContainElement(title(1).element())
})

test('a title that cannot be edited opens its card, and a field that a card lacks opens nothing', async () => {
  // Being archived is what makes this title read-only, as the source itself allows editing.
  const archived = addCard(1, { is_archived: true })
  const open = vi.spyOn(cardModal, 'open').mockResolvedValue(undefined)
  const edit = vi.spyOn(ModelAttributeGroup.prototype, 'openEditor').mockImplementation(() => {})
  const [own, foreign] = [71, 72].map((id): Attribute => ({ id, name: `Field ${id}`, type: 'text' }))
  const table = mount([columnOf(foreign, () => []), columnOf(own)])

  await title(1).click()
  expect(open.mock.calls[0][0]).toBe(archived)
  // Clicks the empty cell of the lacking field too; only the other one may ask for an editor.
  for (const cell of table.querySelectorAll<HTMLElement>('.table-view-cell.mod-field')) cell.click()
  expect(edit.mock.calls.map(([, field]) => field)).toEqual([own])
})

test('labels follow their groups, but no row is drawn again for what a group counts', async () => {
  addCard(1)
  services.cardGroupTypeStore.upsert({ id: 1, name: 'Stage' })
  const table = mount([columnOf({ id: -1, name: 'Stage', type: 'group_type', group_type_id: 1 })])
  const label = () => table.querySelector('.is-group_type')?.textContent
  await expect.poll(label).toBe('Stage 1')

  // Set after the first drawing, so that it counts only what is drawn again. The real method still
  // runs.
  const drawn = vi.spyOn(services.attributeRepr, 'getAttributeWidgets')
  cardGroupStore.update(cardGroupStore.get(1), { nb_cards: 9 })
  await nextTick()
  expect(drawn).not.toHaveBeenCalled()
  // The title is what the label shows, so this change must come through where the count did not.
  cardGroupStore.update(cardGroupStore.get(1), { title: 'Done' })
  await expect.poll(label).toBe('Done')
})

test('a value from outside is asked for once for each state of its card', async () => {
  const card = addCard(1)
  // Answers later, with the `updated_at` that the card has by then, so the text tells which state
  // was fetched.
  const fetch = vi
    .spyOn(ModelAttributeGroup.prototype, 'fetchAsyncValue')
    .mockImplementation((of, _field, done) => void setTimeout(() => done?.({ data: `At ${of.updated_at}` })))
  cardStore.update(card, { updated_at: 1 })
  mount([columnOf({ id: 73, name: 'Rate', type: 'remote_value' })])

  await expect.element(page.getByText('At 1')).toBeInTheDocument()
  // Hovering leaves the card as it is and must not ask again: two states, two calls.
  await title(1).hover()
  cardStore.update(card, { updated_at: 2 })
  await expect.element(page.getByText('At 2')).toBeInTheDocument()
  expect(fetch).toHaveBeenCalledTimes(2)
})
