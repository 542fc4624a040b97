/*
 * Presses real keys in a browser and checks which card they reach through CardsSelector. Hotkeys,
 * screens and selections are the real ones, while the services behind them are replaced by mocks
 * that record calls. Each test starts with an empty CardsSelector and a fresh page screen, on
 * which `list` puts lists of cards.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { Hotkeys } from '@/app/common/hotkeys/hotkeys'
import { openLayer } from '@/app/common/layers/layers'
import { replaceService } from '@/app/registry'
import { Screen } from '@/app/screen'
import type { Card, Project } from '@/services/records'
import { CardsSelector } from './cardsSelector'
import { showNewCard } from './showNewCard'

/**
 * The parent must not be null, or `allows` would take the cards for boards and refuse every key.
 */
const [a, b, c, d] = [1, 2, 3, 4].map((id) => ({ id, parent_id: 9 }) as Card)
const open = vi.fn()
const toggleMarkAsCompleted = vi.fn()
const isAllowedInProject = vi.fn(() => true)
let cardsSelector: CardsSelector
let page: Screen

/**
 * Each new list goes above the earlier lists, so it gets the keys unless an open card holds them.
 */
const list = (...items: Card[]) => cardsSelector.push(new Screen(page)).addPage(items)
/**
 * The completed cards in the order of the key presses.
 */
const toggled = () => (toggleMarkAsCompleted.mock.calls as Card[][]).map(([card]) => card)

beforeEach(() => {
  vi.clearAllMocks()
  replaceService('hotkeys', new Hotkeys())
  replaceService('cardModal', { current: null, open })
  replaceService('cardActions', { toggleMarkAsCompleted })
  replaceService('connectivity', { offline: false })
  // An empty project will do: `allows` needs one to exist, and the right itself comes from
  // `isAllowedInProject`.
  replaceService('projectStore', { tryGetForCard: () => ({}) as Project })
  replaceService('rolePermissions', { isAllowedInProject })
  replaceService('swalService', {})
  cardsSelector = new CardsSelector()
  page = new Screen()
})
afterEach(() => page.end())

test('keys go to the list last used, and outlive the list that came first', async () => {
  const [first, second] = [list(a, b), list(c, d)]
  const add = vi.fn()
  cardsSelector.hotkeys(second.screen, [{ combo: 'c', needsCard: false, callback: add }])
  await userEvent.keyboard('jxc')
  cardsSelector.use(first)
  // With nothing selected yet in the first list, k starts from its end and x hits b. The c key is
  // bound to the second screen, so it stays silent here and `add` is called just once.
  await userEvent.keyboard('kxc')
  first.screen.end()
  // The second list still has c selected, so j goes on to d.
  await userEvent.keyboard('jx')
  expect(toggled()).toEqual([c, b, d])
  expect(add).toHaveBeenCalledOnce()
  expect(cardsSelector.prev()).toBe(c)
  second.screen.end()
  // With no selection left, calls that are passed on give undefined.
  expect(cardsSelector.prev()).toBeUndefined()
})

test('an open card keeps the keys until it closes', async () => {
  const board = list(a, b)
  board.select(a)
  // Without navigation keys it counts as an open card, not as a list, and later lists are placed
  // below it.
  const view = cardsSelector.push(new Screen(page), false)
  view.select(c, false, true)
  list(d)
  await userEvent.keyboard('x')
  cardsSelector.use(board)
  // `use` has raised the board above the list of d, but not above the view. So j moves nothing,
  // and x hits c again.
  await userEvent.keyboard('jx')
  view.screen.end()
  await userEvent.keyboard('x')
  expect(toggled()).toEqual([c, c, a])
})

test('nothing is done to a card without the right, or once its list hides it', async () => {
  const board = list(a, b)
  // Used up by the first x. The second one is stopped only because the selected card, a, is no
  // longer in the list.
  isAllowedInProject.mockReturnValueOnce(false)
  await userEvent.keyboard('jx')
  board.replacePageItems(0, [b])
  await userEvent.keyboard('x{Enter}')
  expect(toggled()).toEqual([])
  expect(open).not.toHaveBeenCalled()
})

test('a card that the server has yet to take can be renamed, and nothing else', async () => {
  const typed = { ...a, _temp: true }
  const { screen } = list(typed)
  const rename = vi.fn()
  screen.on('hotkeys:rename', rename)
  await userEvent.keyboard('jxr')
  // Rename is broadcast on the screen of the card's own list, with the very record that is
  // selected.
  expect([toggled(), rename.mock.calls]).toEqual([[], [[typed]]])
})

test('a card that a key finishes goes to another list without the selection', async () => {
  const board = list(a, b).addPage([c])
  await userEvent.keyboard('jx')
  // The card is added to the other page before it leaves its own. Once it has left, row 0 of the
  // first page holds b, which the next x completes.
  board.replacePageItems(1, [a, c])
  board.replacePageItems(0, [b])
  await userEvent.keyboard('x')
  expect(toggled()).toEqual([a, b])
})

test.each([
  ['ArrowUp', a],
  ['ArrowDown', c],
  ['ArrowLeft', a],
  ['ArrowRight', c],
])('a list that a key has emptied leaves nothing selected, and %s goes on from there', async (key, next) => {
  const board = list(a).addPage([b]).addPage([c, d])
  board.select(b)
  await userEvent.keyboard('x')
  board.replacePageItems(2, [b, c, d])
  board.replacePageItems(1, [])
  // Neither key finds a card, although b is still on the third page: the selection has not
  // followed it there.
  await userEvent.keyboard('xe')
  expect(toggled()).toEqual([b])
  // Takes b away, so that the way down or to the right leads to c as the first card of that page.
  board.replacePageItems(2, [c, d])
  await userEvent.keyboard(`{${key}}`)
  expect(board.card).toBe(next)
})

test.each([
  { place: 'its own line', markup: `<article data-card="${a.id}" tabindex="0">`, acts: true },
  { place: 'the line of another card', markup: `<article data-card="${b.id}" tabindex="0">` },
  { place: 'the frame of the open card', markup: '<aside tabindex="0"><i class="card-view">', acts: true },
  { place: 'a value', markup: `<article data-card="${a.id}"><button>` },
])('a letter on $place: acts on the card: $acts', async ({ markup, acts = false }) => {
  list(a, b).select(a)
  document.body.insertAdjacentHTML('beforeend', markup)
  const place = document.body.lastElementChild!
  place.querySelector('button')?.focus()
  // Only the last case has a button to focus; in the others the element itself takes the focus.
  if (!place.contains(document.activeElement)) (place as HTMLElement).focus()
  // Where letters act, x completes a, j moves on and takes the focus off the element, and the
  // second x completes b.
  await userEvent.keyboard('xjx')
  place.remove()
  expect(toggled()).toEqual(acts ? [a, b] : [])
})

test('Enter is for the focused button until an arrow has moved the selection', async () => {
  const board = list(a, b)
  board.select(a)
  const button = document.body.appendChild(document.createElement('button'))
  button.onclick = vi.fn()
  button.focus()
  // The first Enter is left to the button and clicks it. ArrowDown is neither Enter nor a letter,
  // so it passes, selects b and blurs the button, and the second Enter opens b.
  await userEvent.keyboard('{Enter}{ArrowDown}{Enter}')
  expect(button.onclick).toHaveBeenCalledOnce()
  expect(open.mock.calls).toEqual([[b, board]])
})

test('a new card gets the selection and the keys, unless somebody types or chooses, or words if it lies below a window', async () => {
  const success = vi.fn()
  replaceService('swalService', { success })
  replaceService('cardsSelector', cardsSelector)
  const board = list(a, b)
  const main = document.body.appendChild(document.createElement('main'))
  // Only b has a line, the one that `showNewCard` can find by its `data-card`.
  main.innerHTML = `<input><article data-card="${b.id}" tabindex="0">`
  const [field, line] = main.children as unknown as HTMLElement[]

  field.focus()
  await showNewCard(b)
  expect([board.card, document.activeElement]).toEqual([undefined, field])
  field.blur()
  const lay = (modal: boolean) => openLayer({ element: document.createElement('div'), modal, close() {} })
  // A layer that isn't modal counts as a menu in use: neither selection nor focus may move.
  const closeMenu = lay(false)
  await showNewCard(b)
  expect([board.card, document.activeElement]).toEqual([undefined, document.body])
  closeMenu()
  const close = lay(true)
  // Below a modal layer the line can't take the focus, so a message with the title stands in for
  // it.
  await showNewCard({ ...b, title: 'Lamp' })
  expect([board.card, success.mock.calls]).toEqual([undefined, [['New card: Lamp']]])
  close()
  // It has to be b itself, not a copy, because `listWith` looks for the same object among the
  // items.
  await showNewCard(b)
  expect([board.card, document.activeElement]).toEqual([b, line])
  // Still the one message from before: this time the line was focused instead.
  expect(success).toHaveBeenCalledOnce()
  main.remove()
})
