/*
 * Exercises the view modes in a real browser: lists, boards with and without swimlanes, the
 * calendar, and the helpers that fill and order their groups. Tests put groups and cards into the
 * shared stores, build a source with `testSource`, mount a view on it and then change stores or
 * options, as the app would. Since views draw what is in sight and do so over several frames, most
 * results are polled for. Some tests call the helpers directly or from a bare component, where no
 * drawing is needed. The hooks empty the stores and unmount the app between tests.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { createApp, h, nextTick, shallowReactive, type App, type Component } from 'vue'
import '@/styles/tokens.css'
import { subCardChoices } from '@/app/card-view/tile/subCardChoices'
import { inGroup, makeCard, makeGroup } from '@/app/card/store/fixtures'
import { replaceService, services } from '@/app/registry'
import { rootScreen, useScreen } from '@/app/screen'
import { fillStores, standInForBoard } from '@/gallery/examples/cards'
import type { Card, CardGroup } from '@/services/records'
import '@/app/card-groups/withCards'
import '@/app/card/withCards'
import '.'
import CalendarView from './calendar/CalendarView.vue'
import CardList from './card-list/CardList.vue'
import type { CardEditing } from './cardEditing'
import { provideCardSource, type CardSource } from './cardSource'
import { injectInto } from './groups/injectInto'
import KanbanView from './kanban/KanbanView.vue'
import ListView from './list/ListView.vue'
import { levelOfType, testSource } from './testSource'

standInForBoard(() => {})
fillStores()
const { cardGroupStore, cardMatrixUtils, cardModelStore, cardStore } = services
/**
 * The ids are the group types that `addGroups` and `addCard` use: 1 for stages, 2 for teams.
 */
const levels = [levelOfType(1, 'Stage'), levelOfType(2, 'Team')]

let app: App | undefined
beforeEach(() => {
  localStorage.clear()
  cardStore.clear()
  cardGroupStore.clear()
})
afterEach(() => {
  // Not every test mounts an app. Clearing the variable keeps a later one from unmounting the same
  // app twice.
  app?.unmount()
  app = undefined
  document.body.replaceChildren()
  vi.restoreAllMocks()
})

/**
 * Small on purpose for the tests on scrolling: 400 by 400 pixels hold few cards. `props` come last
 * and can replace the style. Nothing is awaited, so a test has to wait for what is drawn later.
 */
function mount(mode: Component, source: CardSource, props = {}): void {
  app = createApp({
    setup() {
      provideCardSource(source)
      return () => h(mode, { style: 'width: 400px; height: 400px', ...props })
    },
  })
  app.mount(document.body.appendChild(document.createElement('main')))
}

/** Stages have the ids from 1, teams those from 101. */
const addGroups = (type_id: 1 | 2, count: number): CardGroup[] =>
  Array.from({ length: count }, (_, index) => {
    const [name, first] = type_id === 1 ? ['Stage', 1] : ['Team', 101]
    return cardGroupStore.upsert(
      makeGroup(first + index, { type_id, position: index, title: `${name} ${index + 1}` }),
    )
  })
/**
 * The type of a group follows from its id: above 100 it is a team. The card's id also serves as
 * its `ref` and its position in each group, so cards stand in the order of their ids unless a test
 * says otherwise.
 */
const addCard = (id: number, groups: number[], fields: Partial<Card> = {}) =>
  cardStore.upsert(
    makeCard(id, { ref: id, groups: groups.map((one) => inGroup(one, id, one > 100 ? 2 : 1)), ...fields }),
  )

/**
 * Typed as present, but null when nothing matches; some tests rely on that to check for absence.
 */
const find = (selector: string) => document.querySelector<HTMLElement>(selector)!
const titles = (within = 'main') =>
  [...document.querySelectorAll(`${within} .card-tile .title`)].map(({ textContent }) => textContent)

test('of many lists in one scroller only what shows is drawn, and "Maximize all cards" reaches the rest', async () => {
  addGroups(1, 30)
  // Twenty cards to a stage: 1 to 20 in the first, 581 to 600 in the last. Only 599 and 600 have a
  // sub-card.
  for (let id = 1; id <= 600; id++) addCard(id, [Math.ceil(id / 20)], { nb_children: +(id >= 599) })
  // Card 599 is in the store but outside the view, so "Maximize all cards" must leave it alone.
  mount(ListView, testSource([levels[0]], { cards: cardStore.scoped(({ id }) => id !== 599) }))
  await expect.poll(titles).toContain('Card 1')
  expect(titles().length).toBeLessThan(40)

  rootScreen.broadcast('maximizeAllCards')
  // Card 600 is far from being drawn, yet its choice is written at once.
  expect([599, 600].map((id) => subCardChoices.read({ parent: { id } }, 'show-children'))).toEqual([
    false,
    true,
  ])

  // Focused so that the last check can show what happens to a focused card that scrolls out of
  // sight.
  find('.card-tile').focus({ preventScroll: true })
  // The groups come frame by frame.
  const titlesAtEnd = () => ((find('.list-view').scrollTop = 1e6), titles())
  await expect.poll(titlesAtEnd).toContain('Card 600')
  // Of the first stage only the card with the focus is kept in the page; removing it would drop
  // the focus.
  await expect.poll(() => titles('[aria-label="Stage 1"]')).toEqual(['Card 1'])
})

test('swimlanes draw the cells in sight, below headers that stay, and collapse lanes that are not drawn', async () => {
  addGroups(1, 10)
  addGroups(2, 20)
  // One card for each of the 200 cells: card 1 in Stage 1 and Team 1, card 200 in Stage 10 (1 +
  // 199 % 10) and Team 20 (101 + 19).
  for (let id = 0; id < 200; id++) addCard(id + 1, [1 + (id % 10), 101 + Math.floor(id / 10)])
  const source = testSource(levels)
  mount(KanbanView, source)
  await expect.poll(() => titles('[aria-label="Stage 1, Team 1"]')).toEqual(['Card 1'])
  expect(titles().length).toBeLessThan(20)

  const viewport = find('.kanban-viewport')
  // Far beyond the end; the browser stops at the last cell.
  viewport.scrollTo(1e6, 1e6)
  await expect.poll(() => titles('[aria-label="Stage 10, Team 20"]')).toEqual(['Card 200'])
  const { top, left } = viewport.getBoundingClientRect()
  // After scrolling both ways, the column heads still touch the top of the viewport and the lane
  // header its left edge.
  expect(find('.swimlanes-head').getBoundingClientRect().top).toBe(top)
  expect(find('[aria-label="Team 20"] .swimlane-header').getBoundingClientRect().left).toBe(left)

  expect(find('[aria-label="Team 1"]')).toBeNull()
  rootScreen.broadcast('minimizeAllGroups')
  // Team 1 is not in the page at this point, so its state can only be seen in the options.
  const collapsed = () => ['groups_Stage 10', 'lane_Team 1'].map((key) => source.option(`${key}_collapsed`))
  expect(collapsed()).toEqual([true, true])
  // Lets the collapsed state be drawn before the scrolling starts from it.
  await nextTick()
  viewport.scrollTo(1e6, 0)
  // Retried until the cell exists, as the click throws on null. One click opens both the column
  // and the lane that hide the cell.
  await vi.waitFor(() => find('[aria-label="Stage 10, Team 1"] .swimlane-cell-expand').click())
  expect(collapsed()).toEqual([false, false])
})

test('a brief head tells the rules, the last day and the limit of its group, and nothing below that line', () => {
  // Takes the one stage; the team is created alongside it because swimlanes need a second level.
  const [[stage]] = [addGroups(1, 1), addGroups(2, 1)]
  cardGroupStore.update(stage, {
    card_state: 'completed',
    end_date: '2030-03-04',
    max_cards_limit: 1,
    description: 'What is done',
    always_show_description: true,
  })
  for (const id of [1, 2]) addCard(id, [1, 101])
  const source = testSource(levels, { hasBriefHeads: true })
  // Progress and statistics are switched on so that their absence from the brief head means
  // something.
  for (const name of ['showProgress', 'groups_Stage 1_stats']) source.setOption(name, true)
  mount(KanbanView, source)
  const head = find('.swimlanes-column')
  // Split at line breaks, the whole text is title, last day and count: two cards against a limit
  // of one. The description is missing although the group asks to show it always.
  expect(head.innerText.split(/\s*\n\s*/)).toEqual(['Stage 1', 'Mar 4, 2030', '2/1'])
  expect(head.querySelector('[aria-label="Some rules are activated in group options"]')).not.toBeNull()
})

test('a card stands in each cell whose groups it has, in the order of the column', () => {
  const [stages, teams] = [addGroups(1, 2), addGroups(2, 1)]
  // Cards 1 to 5 in turn: in both stages, in the team only, twice in Stage 2 with the team, and in
  // a group that is not on the board.
  for (const [id, groups] of [[1, 2], [101], [2, 101], [2, 101], [77]].entries()) addCard(id + 1, groups)
  const source = testSource(levels)
  const build = () =>
    cardMatrixUtils
      .build(stages, teams, source)
      .map((row) => row.map((cell) => cell.map(({ id }) => id).join('')))
  source.setOption('groups_Stage 2_order', { value: 'ref', reverse: true })
  // Rows are no team and Team 1; columns are no stage, Stage 1 and Stage 2. Card 5 counts as
  // ungrouped, card 1 stands in two cells, and Stage 2 is sorted by falling `ref`, hence 4 before
  // 3.
  expect(build()).toEqual([
    ['5', '1', '1'],
    ['2', '', '43'],
  ])

  // Without a `ref` there is nothing to compare, and the cards keep the order of their positions.
  for (const id of [6, 7, 8, 9]) addCard(id, [1, 101], { ref: undefined })
  expect(build()[1][1]).toBe('6789')

  // A comparison that throws must not cost the cell its cards: they come as 34, no longer in the
  // chosen order 43.
  vi.spyOn(services.cardUtils, 'getCompareFunc').mockReturnValue(() => {
    throw new Error('Not comparable')
  })
  expect(build()[1][2]).toBe('34')
})

test('a dynamic group shows no cards from outside the view, and a grouping field none that cannot have it', () => {
  // Cards 1 and 3 have type 7, card 2 has type 8.
  for (const id of [1, 2, 3]) addCard(id, [], { model_id: id === 2 ? 8 : 7 })
  // The group's own store holds all three cards, so leaving out card 3 is up to the source.
  const red = { ...makeGroup(5), is_dynamic: true, getCardStore: () => cardStore }
  vi.spyOn(cardModelStore, 'getModelsWithAttributes').mockReturnValue([{ id: 7 }] as never)
  const byField = { ...levels[0], getAttribute: () => ({ id: 4 }) as never }
  const source = testSource([byField, levels[1]], { cards: cardStore.scoped(({ id }) => id !== 3) })
  expect(source.cardsIn(red).map(({ id }) => id)).toEqual([1, 2])
  // Grouped by a field that only type 7 has, the matrix also drops card 2, which `cardsIn` still
  // listed.
  expect(cardMatrixUtils.build([red], [], source).flat(2)).toEqual([cardStore.get(1)])
})

test('only cards whose type has a date that shows wait for one beside the calendar', async () => {
  // Only type 7 has the date field. The ids plus 5 give card 1 type 6 and card 2 type 7, so card 2
  // alone is offered.
  vi.spyOn(cardModelStore, 'isAttributeAvailableForCard').mockImplementation(({ model_id }) => model_id === 7)
  for (const id of [1, 2]) addCard(id, [], { model_id: id + 5 })
  const fields = [{ id: 4, name: 'Talk', type: 'date' }]
  mount(CalendarView, testSource([]), { fields, groups: [], editable: true, draggable: true })
  find('.calendar-unscheduled > button').click()
  await expect.poll(titles).toEqual(['Card 2'])
})

test('Tab goes from title to title; Enter and Escape go to the first card of the list', async () => {
  const update = vi.fn(() => Promise.resolve())
  replaceService('cardGroupActions', { update })
  const [first] = addGroups(1, 2)
  for (const id of [1, 2, 3, 4]) addCard(id, [Math.ceil(id / 2)])
  mount(ListView, testSource([levels[0]]))
  const selected = () => find('.card-tile.selected .title')?.textContent

  await userEvent.click(find('[aria-label="Stage 1"] .card-list-title'))
  // The typed text replaces the old title, and Tab both saves it and opens the title of the next
  // list.
  await userEvent.keyboard('Ideas{Tab}')
  expect(update).toHaveBeenCalledExactlyOnceWith(first, { title: 'Ideas' }, expect.anything())
  await expect.poll(() => document.activeElement).toHaveValue('Stage 2')
  // Stage 2 holds cards 3 and 4, so leaving its title selects card 3.
  await userEvent.keyboard('{Escape}')
  await expect.poll(selected).toBe('Card 3')

  await userEvent.click(find('[aria-label="Stage 1"] .card-list-title'))
  await userEvent.keyboard('{Enter}')
  await expect.poll(selected).toBe('Card 1')
})

test('the focus goes with the arrow keys, and along with a card that moves', async () => {
  const [first, done] = addGroups(1, 2)
  for (let id = 1; id <= 60; id++) addCard(id, [1])
  mount(KanbanView, testSource([levels[0]]))
  // The label of the tile that has the focus or contains it, undefined if there is none. `within`
  // narrows this to tiles inside a given group.
  const focused = (within = '') => document.activeElement?.closest(`${within} .card-tile`)?.ariaLabel
  await expect.poll(titles).toContain('Card 1')
  await userEvent.keyboard('{ArrowUp}')
  // With nothing focused, the up arrow starts from the end, at the last of sixty cards.
  await expect.poll(focused).toBe('Card 60')

  cardStore.relocate(cardStore.get(60), done)
  await expect.poll(() => focused('[aria-label="Stage 2"]')).toBe('Card 60')
  const finish = vi.spyOn(services.cardActions, 'toggleMarkAsCompleted')
  // Completing is replaced by a move back to the end of the first stage, so the test decides where
  // the card goes.
  finish.mockImplementation((card) => cardStore.relocate(card, first, 60))
  await userEvent.keyboard('x')
  await expect.poll(() => titles('[aria-label="Stage 2"]')).toEqual([])
  // Gives the focus a frame to follow, so that the check below is not passed merely by being
  // early.
  await new Promise(requestAnimationFrame)
  expect(document.activeElement).toBe(document.body)
  await userEvent.keyboard('{ArrowUp}')
  await expect.poll(focused).toBe('Card 60')
  cardStore.remove(cardStore.get(60))
  // With the card gone, going on leads to its neighbour above.
  services.cardsSelector.goOn()
  await expect.poll(focused).toBe('Card 59')
})

test('a board goes along with the card that has the focus, unless a colleague moves it', async () => {
  const groups = addGroups(1, 4)
  addCard(1, [1])
  mount(KanbanView, testSource([levels[0]]))
  await expect.poll(titles).toContain('Card 1')
  await userEvent.keyboard('{ArrowUp}')
  await expect.poll(() => document.activeElement).toBe(find('.card-tile'))
  // A change made directly in the store is what a colleague's move looks like. The card goes to
  // the last column, and the board must not scroll after it.
  cardStore.relocate(cardStore.get(1), groups[3])
  await expect.poll(() => titles('[aria-label="Stage 1"]')).toEqual([])
  await new Promise(requestAnimationFrame)
  expect(find('.kanban-viewport').scrollLeft).toBe(0)

  // One's own move is followed.
  services.cardWriter.write(cardStore.get(1), {
    change: (card) => services.cardWriter.changeStanding(card, () => cardStore.relocate(card, groups[2])),
    send: () => () => new Promise<never>(() => {}),
  })
  await expect.poll(() => document.activeElement?.closest('[aria-label="Stage 3"]')).toBeTruthy()
  await expect.poll(() => find('.kanban-viewport').scrollLeft).toBeGreaterThan(0)
})

test('a title that is being written goes on with its card, and is offered when that has gone elsewhere', async () => {
  const [, done] = addGroups(1, 2)
  addCard(1, [1])
  mount(KanbanView, testSource([levels[0]], { canEditCards: true }))
  await expect.poll(titles).toContain('Card 1')
  await userEvent.keyboard('{ArrowUp}r')
  await expect.poll(() => document.activeElement).toHaveValue('Card 1')
  // The caret is left in front of the "n". The "o" typed after the move completes "on" only if
  // text and caret both survived the change of column.
  await userEvent.keyboard('{End} goes n{ArrowLeft}')
  cardStore.relocate(cardStore.get(1), done)
  await expect.poll(() => document.activeElement?.closest('[aria-label="Stage 2"]')).toBeTruthy()
  await userEvent.keyboard('o')
  expect(document.activeElement).toHaveValue('Card 1 goes on')

  const offer = vi.spyOn(services.swalService, 'confirm').mockResolvedValue()
  // The card is looked up here, while it is still in the store; the next line removes it.
  vi.spyOn(services.cardWriter, 'find').mockResolvedValue(cardStore.get(1))
  cardStore.remove(cardStore.get(1))
  const title = 'This card has been moved to another workspace. You had typed:'
  await expect
    .poll(() => offer.mock.calls.flat())
    .toContainEqual(expect.objectContaining({ title, text: 'Card 1 goes on' }))
})

test('a list fills itself from a store, in its order', async () => {
  const onStoreUpdate = vi.fn()
  addCard(1, [])
  mount(CardList, testSource([]), {
    store: cardStore,
    orderBy: { value: 'ref', reverse: true },
    onStoreUpdate,
  })
  // Added after mounting, so the list has to pick it up from the store, and by falling `ref` it
  // goes on top.
  addCard(2, [])
  await expect.poll(titles).toEqual(['Card 2', 'Card 1'])
  expect(onStoreUpdate).toHaveBeenLastCalledWith([cardStore.get(2), cardStore.get(1)])
})

test('a whole list sums what the filter finds, and is as far as the cards that still count', () => {
  const [group] = addGroups(1, 1)
  const points = { id: 4, name: 'Points', type: 'number' as const }
  const fields = { toArray: () => [points] }
  vi.spyOn(cardModelStore, 'scoped').mockReturnValue({ getAggregatableAttributes: () => fields } as never)
  const states = ['completed', 'accepted', 'dropped'] as const
  // Points are 1, 10 and 100, so each sum tells which cards went into it. Card 2 alone is
  // unfinished.
  states.forEach((state, index) =>
    addCard(index + 1, [1], {
      state,
      finished: index !== 1,
      attributes: [{ ...points, value: 10 ** index }],
    }),
  )
  // The filter leaves out card 2, the one worth 10 points.
  const filter = { isActive: true, matches: ({ id }: Card) => id !== 2, hides: () => false }
  let whole!: ReturnType<typeof injectInto>
  // `injectInto` is called during setup, where the source provided by `mount` can be injected.
  // Mounting runs setup at once, so `whole` is set on the next line.
  function setup() {
    whole = injectInto({ group: () => group, prefix: 'table', screen: useScreen() })
    return () => h('p')
  }
  mount({ setup }, testSource(levels, { filter }))

  // The filter finds two cards, and 50 is one out of two in percent. No sum is offered until the
  // statistics are switched on.
  expect([whole.total, whole.progress, whole.hasAggregation(points)]).toEqual([2, 50, false])
  whole.list.toggleCollapse()
  whole.toggleStats()
  // 101 is 1 + 100, the cards that pass the filter.
  expect([whole.list.collapsed, Number(whole.getAggregatedValue(points))]).toEqual([false, 101])
  // The statistics of the list itself take in all three cards: 1 + 10 + 100.
  expect(Number(whole.list.stats[0].value)).toBe(111)
})

test('"Custom ordering" of a list holds against the order of its view, which swimlanes leave out', () => {
  const [group] = addGroups(1, 1)
  const source = testSource(levels)
  let whole!: ReturnType<typeof injectInto>
  let column!: ReturnType<typeof injectInto>
  function setup() {
    const spec = { group: () => group, prefix: 'groups', screen: useScreen() }
    whole = injectInto(spec)
    column = injectInto({ ...spec, isOfMatrix: true })
    return () => h('p')
  }
  mount({ setup }, source)
  // Chooses "Custom ordering", which is an order of null, and returns what was stored for it.
  const chosen = () => {
    whole.list.setOrderBy(null)
    return source.option('groups_Stage 1_order')
  }
  expect(chosen()).toBeNull()
  source.setOption('order_by', { value: 'title' })
  // Removes the list's own choice, so that the next lines start from the order of the view.
  source.setOption('groups_Stage 1_order', undefined)
  // The view is sorted by title, but a column of swimlanes stays with its default, `ref`.
  expect(column.list.orderBy).toEqual({ value: 'ref', reverse: false })
  // With an order set for the view, a plain null would not tell a deliberate choice from none, so
  // an object with a null value is stored. Without one, null was enough.
  expect(chosen()).toEqual({ value: null, reverse: false })
})

test('on a phone, a board opens at its first column, also when that comes with the cards', async () => {
  await page.viewport(390, 844)
  addGroups(1, 3)
  // Reactive, so that setting `loaded` later reaches the mounted board.
  const source = shallowReactive(testSource([levels[0]], { loaded: false }))
  source.setOption('showUngroupedCards', true)
  mount(KanbanView, source)
  await expect.poll(() => !!find('[aria-label="Stage 3"]')).toBe(true)
  // The card has no group, so the column for ungrouped cards appears in front of the stages
  // already drawn. The board must show that one and not stay at Stage 1.
  addCard(1, [])
  Object.assign(source, { loaded: true })
  await expect.poll(titles).toEqual(['Card 1'])
  expect(find('.kanban-viewport').scrollLeft).toBe(0)
  // The hooks do not reset the window size, and the next tests run in the same page.
  await page.viewport(1280, 800)
})

test.each([
  ['an empty board asks for its first card', [], true],
  ['a board whose cards come late does not', [1], false],
])('%s', async (_, ids, asks) => {
  // Creating is the one thing allowed, which is enough for a board to offer a new card.
  const edit = {
    canCreate: () => true,
    canDragCards: () => false,
    canDragGroups: () => false,
    cardDrag: () => ({}),
    groupDrag: () => ({}),
  } as unknown as CardEditing
  const source = shallowReactive(testSource([levels[0]], { loaded: false, edit }))
  mount(KanbanView, source)
  // The board is drawn once while nothing is loaded. It must not take that state for an empty
  // board.
  await nextTick()
  for (const id of ids) addCard(id, [])
  Object.assign(source, { loaded: true })
  // An empty board opens the form for a card by itself; one with a card shows just the button that
  // opens it.
  await expect.poll(() => !!find(asks ? '.card-creator' : '.card-list-opener')).toBe(true)
})
