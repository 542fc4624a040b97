/*
 * Mounts real tiles in a browser page and checks what they show, list, open and rename. `show`
 * puts cards into the shared `cardStore` and mounts one tile for each; the tests then click, type
 * or change a store, wait for Vue, and read the page. What the board would open lands in `opened`,
 * and `updates` counts redraws. The stores are filled once and the hooks empty only that of the
 * cards, so a test that changes another store has to put it back.
 */
import { userEvent } from 'vitest/browser'
import { createApp, h, nextTick, shallowReactive } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { makeCard } from '@/app/card/store/fixtures'
import { Selector } from '@/app/common/selector'
import { replaceService, services } from '@/app/registry'
import { rootScreen } from '@/app/screen'
import { fillStores, standInForBoard } from '@/gallery/examples/cards'
import type { Card, FieldValue } from '@/services/records'
import CardTile from './CardTile.vue'
import type { CardTileProps } from './tileProps'

const opened: string[] = []
standInForBoard((what) => opened.push(what))
fillStores()
const { cardStore } = services

/**
 * It has to be part of the document: focus and computed styles need that, and so does the listener
 * on `document` by which `CardLine` learns of a finger coming down.
 */
const page = document.createElement('div')
document.body.append(page)
let unmount = () => {}
let updates = 0

type Settings = Omit<CardTileProps, 'card'>

/** Stores the cards and shows their tiles. */
function show(cards: Partial<Card>[], settings: Settings = {}) {
  // Ids count from 1 in the order given, but the fields come last and may replace both the id and
  // the parent. Tests need the stored objects that come back, since `CardLine` compares cards by
  // identity.
  const stored = cards.map((fields, index) =>
    cardStore.upsert(makeCard(index + 1, { parent_id: 50, ...fields })),
  )
  // Reactive, so that a test can change the settings of tiles that are already mounted.
  const given = shallowReactive(settings)
  // The key is the place in the list and not the card's id, because the same card may be shown
  // twice.
  const app = createApp(() => stored.map((card, key) => h(CardTile, { key, card, editable: true, ...given })))
  // Counts each component of the app that is drawn again, the root included, but no first drawing.
  // One update therefore means that neither the list nor a neighbouring tile was touched.
  app.mixin({ updated: () => updates++ })
  app.mount(page)
  // Only the last app is remembered. A test that calls `show` twice must unmount the first one
  // itself.
  unmount = () => app.unmount()
  return { cards: stored, settings: given }
}

const tile = () => page.querySelector<HTMLElement>('.card-tile')!
const find = (selector: string) => page.querySelector<HTMLElement>(selector)!
const texts = (selector: string) => [...page.querySelectorAll(selector)].map((found) => found.textContent)
const listed = () => texts('.card-tile-children-list .title')
/**
 * Even with a time of 0, this waits for a new task, by which time promises that were ready and
 * Vue's pending updates have been dealt with. `nextTick` alone would not see a longer chain of
 * promises through.
 */
const settled = (time = 0) => new Promise((resolve) => setTimeout(resolve, time))

/** Five cards below card 1, of which the first two are finished. */
const family: Partial<Card>[] = [
  { nb_children: 5, nb_finished_children: 2, nb_completed_pct: 40 },
  ...[1, 2, 3, 4, 5].map((id) => ({ id: 100 + id, title: `Sub ${id}`, parent_id: 1, finished: id < 3 })),
]

beforeEach(() => {
  // Tiles remember here whether their sub-cards show. What one test has opened would otherwise
  // start out open in the next.
  localStorage.clear()
  cardStore.clear()
  updates = 0
  opened.length = 0
})
afterEach(() => {
  unmount()
  vi.restoreAllMocks()
})

/**
 * Has something for each part of a tile. The tags in the title must come out as text: read as
 * markup, they would be missing from `textContent`. Group 999 is expected to show nothing, and
 * model 99 to bring up the warning.
 */
const everything: Partial<Card> = {
  title: '<b>Lamp</b>',
  nb_comments: 3,
  nb_children: 4,
  image_cover_url: 'data:image/gif;base64,',
  model_id: 99,
  groups: [
    { id: 1, type_id: 2, position: 0 },
    { id: 999, type_id: 2, position: 0 },
  ],
  attributes: [{ id: 10, name: 'Customer', value: 'Harbour Press' } as FieldValue],
}
const warning = "You may not see some fields because you don't have access to the card type"

// An empty `showAttributes` is a choice too: number, counters and fields go, while title and
// warning stay. Leaving it out shows everything. The last column holds the classes beyond the two
// that each tile has.
it.each<[what: string, card: Partial<Card>, settings: Settings, texts: string[], classes: string]>([
  ['all', everything, {}, ['#1', '<b>Lamp</b>', '4', '3', 'Harbour Press', 'Design', warning], ''],
  ['nothing chosen', everything, { showAttributes: [] }, ['<b>Lamp</b>', warning], ''],
  [
    'a choice',
    everything,
    { showAttributes: ['Team', '__ref__'] },
    ['#1', '<b>Lamp</b>', 'Design', warning],
    '',
  ],
  [
    'a card of elsewhere',
    { ...everything, project_id: 7, model_id: null },
    { showAttributes: ['Team'] },
    ['<b>Lamp</b>'],
    '',
  ],
  ['finished, not told', { finished: true, state: 'completed' }, { hideState: true }, ['#1', 'Card 1'], ''],
  [
    'a broken link',
    { is_link: true, broken_link: true, is_archived: true },
    {},
    ['#1', 'Card 1'],
    'archived',
  ],
])('shows %s', (_what, card, settings, expected, classes) => {
  show([card], settings)
  // The matches come in the order of the page, whatever the order of the selectors, so this checks
  // the sequence on the tile as well.
  const shown = texts('.ref, .title, .attribute-repr-text, .card-tile-model-warning')
  expect(shown.map((text) => text.trim())).toEqual(expected)
  expect(tile().className).toBe(`card-tile clickable${classes && ` ${classes}`}`)
  // An empty array is truthy, so even the case with nothing chosen expects no cover.
  expect(!!find('.card-tile-cover')).toBe(!!card.image_cover_url && !settings.showAttributes)
  expect(find('.link')?.title).toBe(card.broken_link ? 'Broken link' : undefined)
})

it('draws one tile when one card changes', async () => {
  const { cards } = show([{}, {}, {}])
  cardStore.update(cards[1], { title: 'New' })
  await nextTick()
  expect([texts('.title'), updates]).toEqual([['Card 1', 'New', 'Card 3'], 1])
})

it('follows a group that is renamed', async ({ onTestFinished }) => {
  const rename = (title: string) => void services.cardGroupStore.update({ id: 1, title })
  // The groups outlive the test, and other tests expect "Design". This runs even when an
  // expectation below fails.
  onTestFinished(() => rename('Design'))
  show([{ groups: everything.groups }, {}])
  rename('Styling')
  await nextTick()
  expect([texts('.attribute-repr-text'), updates]).toEqual([['Styling'], 1])
})

it('opens the card that is clicked, and none for links and long touches', async () => {
  show(family.slice(0, 1).concat({ id: 101, title: 'Sub 1', parent_id: 1 }), { templateType: 'task' })
  find('.js-toggle-children').click()
  await settled()
  find('.card-tile-children-list .title').click()
  find('.title').click()
  // One entry for each click: the click on the sub-card must not open the card around it as well.
  expect(opened).toEqual(['Opened Sub 1', 'Opened Card 1'])

  await settled()
  const link = find('a.ref')
  expect(link.getAttribute('href')).toMatch(/\/p\/spring#1$/)
  // Keeps the browser on the test page. The tile itself must leave the click to the link and add
  // nothing to `opened`.
  link.addEventListener('click', (event) => event.preventDefault())
  link.click()
  find('.title').dispatchEvent(new PointerEvent('pointerdown', { pointerType: 'touch', bubbles: true }))
  // Longer than the 200 ms after which `CardLine` takes a touch for a drag. The click below needs
  // a `detail` of 1, since one of 0 counts as made without a pointer and would open the card.
  await settled(220)
  find('.title').dispatchEvent(new MouseEvent('click', { detail: 1, bubbles: true }))
  expect(opened).toHaveLength(2)
})

it.each([null, 'task'] as const)('shows that it has the focus (template: %s)', async (templateType) => {
  show([{}], { templateType })
  tile().style.setProperty('--accent', 'teal')
  // A real key press, since the browser shows focus differently after a mouse. The outline must
  // take its colour from `--accent`: teal is rgb(0, 128, 128).
  await userEvent.tab()
  expect(document.activeElement).toBe(tile())
  expect(getComputedStyle(tile()).outline).toBe('rgb(0, 128, 128) solid 2px')
})

it('lists the first sub-cards, unfinished ones first, or all in their order', async () => {
  show(family.slice(0, 1))
  cardStore.upsertMany(family.slice(1).map((fields) => makeCard(fields.id as number, fields)))
  expect([find('.card-tile-children').title, texts('.card-tile-children')]).toEqual([
    'Number of sub-cards (40% completed)',
    ['2/5'],
  ])
  find('.js-toggle-children').click()
  await settled()
  // Sub 1 and Sub 2 are finished, so they are the two held back. The full list returns to the
  // plain order, with both in front.
  expect(listed()).toEqual(['Sub 3', 'Sub 4', 'Sub 5'])
  expect(texts('.js-expand-children')[0].trim()).toBe('Display all cards (2 more)')
  find('.js-expand-children').click()
  await nextTick()
  expect(listed()).toEqual(['Sub 1', 'Sub 2', 'Sub 3', 'Sub 4', 'Sub 5'])

  cardStore.update(cardStore.get(101), { parent_id: 9 })
  await settled(250)
  expect(listed()).toHaveLength(4)
  // The next tile of the card begins as this one ended.
  unmount()
  const { settings } = show(family.slice(0, 1))
  // Four, with the finished Sub 2 among them: the new tile has remembered both that the list was
  // open and that it was complete. With the first alone, only the three unfinished ones would
  // show.
  expect(listed()).toHaveLength(4)
  // Without fields the list is hidden but not closed, so it is back as soon as the choice is
  // lifted. The broadcast further down does close it.
  settings.showAttributes = []
  await nextTick()
  expect(listed()).toEqual([])
  settings.showAttributes = undefined
  await nextTick()
  expect(listed()).toHaveLength(4)
  rootScreen.broadcast('hideAllChildren')
  await nextTick()
  expect(listed()).toEqual([])
})

it('has no menu when its workspace is not stored', () => {
  show([{ project_id: 404 }])
  // `dispatchEvent` returns false once a listener has prevented the default. The event must be
  // cancelable for that, or the result would be true in any case.
  const isLeftToBrowser = tile().dispatchEvent(new MouseEvent('contextmenu', { cancelable: true }))
  expect(isLeftToBrowser).toBe(true)
})

it('opens the card when its sub-cards cannot be had', async () => {
  // The first click tries to load, fails and changes nothing. From then on `toggle` answers no, so
  // the second click opens the card, without another request.
  const loadChildrenOf = vi.fn().mockRejectedValue(new Error())
  vi.spyOn(cardStore, 'loader').mockReturnValue({ loadChildrenOf } as never)
  show([{ ...family[0], project_id: 7 }])
  find('.js-toggle-children').click()
  await settled()
  expect([opened, listed()]).toEqual([[], []])
  find('.js-toggle-children').click()
  await settled()
  expect([opened, loadChildrenOf.mock.calls.length]).toEqual([['Opened Card 1'], 1])
})

it('ends where mirrors list each other', () => {
  // Mirror 11 stands below card 1 and shows 2, mirror 12 stands below 2 and shows 1, and mirror 13
  // stands below the very card it shows. Below card 1, mirror 11 lists mirror 12, which stops
  // because 1 is already listed above it. At the top level nothing is above mirror 13, and it
  // stops because it descends from card 1.
  const mirror = (id: number, parent_id: number, shown: number): Partial<Card> => ({
    ...{ id, parent_id, title: `Mirror of ${shown}`, nb_children: 1 },
    ...{ is_link: true, link: { id: shown, project_id: 1 } },
  })
  rootScreen.broadcast('showAllChildren')
  // The choice is kept under the id of the card that is shown, so these two entries open the
  // mirrors of 1 and 2 as well.
  for (const id of [1, 2]) localStorage.setItem(`card-tile.${id}.show-children`, 'true')
  cardStore.upsertMany([mirror(11, 1, 2), mirror(12, 2, 1)].map((fields) => makeCard(0, fields)))
  show([{ nb_children: 1 }, { nb_children: 1 }, mirror(13, 1, 1)])
  expect(texts('.title')).toEqual([
    ...['Card 1', 'Mirror of 2', 'Mirror of 1', 'Mirror of 1'],
    ...['Card 2', 'Mirror of 1', 'Mirror of 2', 'Mirror of 1'],
    'Mirror of 1',
  ])
})

const type = (text: string, key: string) => {
  const field = page.querySelector('textarea')!
  field.value = text
  field.dispatchEvent(new Event('input', { bubbles: true }))
  field.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
  return settled()
}

it('renames a card in its place, but no archived one', async () => {
  const update = vi.fn<typeof services.cardActions.update>()
  replaceService('cardActions', { update })
  const { cards } = show([{}], { templateType: 'task', editOnClick: true })
  find('.title').click()
  await settled()
  // A blank title is not sent, and the editor stays open for another try.
  await type(' ', 'Enter')
  expect([update.mock.calls, tile().classList.contains('editing')]).toEqual([[], true])
  await type('New name', 'Enter')
  expect(update.mock.calls[0].slice(0, 2)).toEqual([cards[0], { title: 'New name' }])
  // The new title shows before any answer, as the mocked `update` never gives one. Its fourth
  // argument, called by hand below, reports the refusal and must bring the old title back.
  expect([texts('.title'), find('textarea')]).toEqual([['New name'], null])
  // The server refuses it.
  update.mock.calls[0][3]!()
  await nextTick()
  expect(texts('.title')).toEqual(['Card 1'])

  cardStore.update(cards[0], { is_archived: true })
  await nextTick()
  find('.title').click()
  expect([opened, find('textarea')]).toEqual([['Opened Card 1'], null])
})

it.each([
  ['push has told of', true],
  ['only the server knew', false],
])('asks before it replaces a title that %s', async (_which, isUpToDate) => {
  const update = vi.fn<typeof services.cardActions.update>()
  replaceService('cardActions', { update })
  // Plays both ways in which a colleague's title arrives: called by the test while the editor is
  // open, it is the push; as `refresh`, it is the answer of a server that is asked only on saving.
  const rename = ({ id }: Card) => Promise.resolve(void cardStore.update({ id, title: 'Theirs' }))
  // `CardLine` looks into `ownChanges` when a tile ends, so the replacement needs that set too.
  replaceService('cardWriter', { refresh: rename, ownChanges: new Set() })
  replaceService('storePushUpdater', { isUpToDate: () => isUpToDate })
  const { cards } = show([{}], { templateType: 'task', editOnClick: true })
  find('.title').click()
  await settled()
  if (isUpToDate) await rename(cards[0])
  await type('Mine', 'Enter')
  await expect.poll(() => document.querySelector('[role=dialog]')?.textContent).toContain('Theirs')
  expect(update).not.toHaveBeenCalled()
  const buttons = [...document.querySelectorAll<HTMLElement>('[role=dialog] button')]
  buttons.find(({ textContent }) => textContent?.trim() === 'Keep mine')!.click()
  await expect.poll(() => update.mock.calls.map(([, changes]) => changes)).toEqual([{ title: 'Mine' }])
  update.mock.calls[0][2]!(cards[0])
})

it('brings back a title that was given up, also when a new card has its id, and not over one of a colleague', async () => {
  const update = vi.fn<typeof services.cardActions.update>()
  replaceService('cardActions', { update })
  const { cards } = show([{ id: '_1', _temp: true }], { templateType: 'task', editOnClick: true })
  find('.title').click()
  await settled()
  await type('Mine', '')
  document.body.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }))
  document.body.click()
  await expect.poll(() => find('textarea')).toBeNull()

  // The card gets its lasting id 7 and somebody else's title at once. The text given up under `_1`
  // must still be found, and saving it must ask first, because the title is no longer the one that
  // was edited.
  cardStore.confirmTemporaryCard(cards[0], makeCard(7, { title: 'Theirs' }))
  await settled()
  find('.title').click()
  await settled()
  expect(page.querySelector('textarea')!.value).toBe('Mine')
  await type('Mine', 'Enter')
  await expect.poll(() => document.querySelector('[role=dialog]')?.textContent).toContain('Theirs')
  expect(update).not.toHaveBeenCalled()
})

it('offers the new title of a card that the server has refused to make', async () => {
  const update = vi.fn<typeof services.cardActions.update>()
  const confirm = vi.fn().mockResolvedValue(undefined)
  replaceService('cardActions', { update })
  replaceService('swalService', { confirm })
  show([{ id: '_1', _temp: true }], { templateType: 'task', editOnClick: true })
  find('.title').click()
  await settled()
  await type('Mine', 'Enter')
  await expect.poll(() => update.mock.calls.length).toBe(1)
  // With the card refused, there is no tile left to return the text to, so it is offered in a
  // dialog.
  update.mock.calls[0][3]!()
  expect(confirm.mock.calls[0]?.[0]).toHaveProperty('text', 'Mine')
})

it.each([
  { place: 'top-bar', keeps: false },
  { place: 'drop', keeps: true },
  { place: 'card-view', keeps: true },
])('a button in a $place keeps the keys when the mouse goes on to a card: $keeps', ({ place, keeps }) => {
  // `hover` does nothing without a selector, nor for a mouse event without movement, hence the
  // `movementX` below.
  show([{}], { selector: new Selector<Card>() })
  page.insertAdjacentHTML('beforeend', `<div class="${place}"><button></button></div>`)
  const button = find(`.${place} button`)
  button.focus()
  tile().dispatchEvent(new MouseEvent('mousemove', { movementX: 1 }))
  expect(document.activeElement === button).toBe(keeps)
  // Unmounting the app does not take away what was inserted by hand, and the page is shared by the
  // tests.
  button.parentElement!.remove()
})

it('renames the selected card by a key, in one of the columns that it stands in', async () => {
  const selector = new Selector<Card>()
  const { cards } = show([{ id: 1 }, { id: 1 }, { id: 2 }], { selector })
  // A line listens for the key only once it has been drawn as selected, hence the wait after each.
  // Afterwards three lines listen: that of card 2 ignores the broadcast, and of the two for card 1
  // the first to hear it keeps the other from opening an editor.
  for (const card of [cards[2], cards[0]]) {
    selector.select(card, false, true)
    await nextTick()
  }
  rootScreen.broadcast('hotkeys:rename', cards[0])
  await settled()
  const editors = [...page.querySelectorAll('.card-tile')].map((tile) => !!tile.querySelector('textarea'))
  expect(editors).toEqual([true, false, false])
})
