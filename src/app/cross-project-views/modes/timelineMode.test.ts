/*
 * Tests the timeline's options menu and the conversion of cards to timeline objects. Three card
 * types share the fixtures: Task and Bug each have their own field named Due, and Note has no date
 * field. The cards are put in the shared card store when the file loads, and the last test adds
 * children and mirrors to them.
 */
import 'fake-indexeddb/auto'
import { expect, test, vi } from 'vitest'
import { makeCard } from '@/app/card/store/fixtures'
import type { MenuItemSpec } from '@/app/common/menu'
import { replaceService, services } from '@/app/registry'
import type { Attribute, Card, CardModel, View } from '@/services/records'
import { workspaces } from '../testWorkspaces'
import { NamedAttributeGroup } from '../NamedAttributeGroup'
import { timelineMode } from './timelineMode'

replaceService('rolePermissions', {})
const { cardModelStore, cardStore, cardsViewsViewWrapper, cardsViewTimelineUtils } = services
const date = (id: number, name: string): Attribute => ({ id, name, type: 'date' })
/**
 * Two fields share a name but not an id, so a test can tell gathering by name from matching by id.
 */
const [due, otherDue, start] = [date(1, 'Due'), date(2, 'Due'), date(3, 'Start')]
cardModelStore.upsertMany([
  { id: 11, name: 'Task', attributes: [due, start] },
  { id: 12, name: 'Bug', attributes: [otherDue] },
  { id: 13, name: 'Note', attributes: [] },
] as CardModel[])

const card = (id: number, model_id: number, more: Partial<Card> = {}) =>
  cardStore.upsert(makeCard(id, { project_id: workspaces.launch.id, model_id, parent_id: 50, ...more }))
/**
 * Only the end is given, so a card without children covers a single day: card 2 gives 12-12.
 */
const on = (field: Attribute, end: string) => ({ attributes: [{ ...field, value: { end } }] })

const cards = [card(1, 11, on(due, '2024-03-10')), card(2, 12, on(otherDue, '2024-03-12')), card(3, 13)]

test('the menu gathers date fields by name, and each choice builds on the last', () => {
  const view = cardsViewsViewWrapper({ mode: 'timeline', mode_options: {} } as View, { store: cardStore })
  const onChange = vi.fn()
  const { config } = timelineMode().menu!(view, onChange)
  const items = (config as () => () => MenuItemSpec[])()()
  const item = (label: string) =>
    items.find((one) => one.label === label) as unknown as { small?: string; toggle(): void }

  // Due gathers the fields with ids 1 and 2, hence `(2)`; Start has a single field and nothing to
  // add.
  expect([item('Due').small, item('Start').small]).toEqual(['(2)', undefined])
  // The first toggle makes no call: Due comes first and so is active already. That leaves two
  // calls, and the second keeps the Start of the first.
  for (const label of ['Due', 'Start', 'Show ungrouped cards']) item(label).toggle()
  expect(onChange.mock.calls.flat()).toEqual([
    { activeDateAttrName: 'Start' },
    { activeDateAttrName: 'Start', showUngroupedCards: true },
  ])
})

test('each card is read in the field of its own type, a mirror in its card, with the cards below', () => {
  // Card 4 lies below card 1 and stretches its range from 10-10 to 10-20. Card 5, archived and one
  // level deeper, stretches it to 10-25, but only when archived cards count.
  card(4, 11, { parent_id: 1, ...on(due, '2024-03-20') })
  card(5, 11, { parent_id: 4, is_archived: true, ...on(due, '2024-03-25') })
  // These get the ids 101 and 199. The first mirrors card 1 and shows its range; the second points
  // to card 99, which doesn't exist, and gives no object. Card 3 gives none either, as its type
  // has no date field.
  const mirrors = [1, 99].map((link_id) => card(100 + link_id, 13, { is_link: true, link_id }))
  const named = new NamedAttributeGroup('Due', [due, otherDue])
  const ends = (withArchived: boolean) =>
    cardsViewTimelineUtils
      .convertCardsToTimelineObjects([...cards, ...mirrors], named, withArchived)
      .map(({ id, globalDateRange: range }) => `${id} ${range?.start.date()}-${range?.end.date()}`)

  expect(ends(false)).toEqual(['card_1 10-20', 'card_2 12-12', 'card_101 10-20'])
  expect(ends(true)[0]).toBe('card_1 10-25')
})
