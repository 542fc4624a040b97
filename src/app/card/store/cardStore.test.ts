/*
 * Pins down how changes to cards carry over to places in groups, to the counters of groups and
 * parent cards, to links and to the text index. Each test begins with the same board, whose
 * counters are given along with the cards. Later changes adjust these numbers by the difference
 * they make, so an expected count is the given one plus or minus the cards that moved or changed
 * state.
 */
import 'fake-indexeddb/auto'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import '@/app/card'
import '@/app/card-groups'
import '@/app/card-models'
import '@/app/project'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'
import { inGroup, makeCard, makeGroup } from './fixtures'

const { cardGroupStore, cardStore } = services

/** Places in a group, by card. */
const placesIn = (groupId: number) =>
  Object.fromEntries(
    cardStore
      .query({ groups: cardStore.matchGroup(groupId) })
      .toArray()
      .map(({ id, groups }) => [id, groups.find((membership) => membership.id === groupId)!.position]),
  )

const countsOf = (groupId: number) => {
  const { nb_cards, nb_finished_cards, progress } = cardGroupStore.get(groupId)
  return [nb_cards, nb_finished_cards, progress]
}

const childCounts = (id = 1) => {
  const { nb_children, nb_finished_children, nb_completed_pct } = cardStore.get(id)
  return [nb_children, nb_finished_children, nb_completed_pct]
}

/** A board with cards 10 to 14 in group 1, the first two finished, and card 20 in group 2 of the same type. */
beforeEach(() => {
  cardStore.clear()
  cardGroupStore.clear()
  cardGroupStore.upsertMany([
    makeGroup(1, { nb_cards: 5, nb_finished_cards: 2, progress: 40 }),
    makeGroup(2, { nb_cards: 1, position: 2 }),
    makeGroup(3, { type_id: 2, nb_cards: 1 }),
  ])
  // Card 1 counts 10 to 14 and 20 as its six children, two of them finished, which makes 33
  // percent. Card 11 is also in group 3, of type 2, which shows whether changes within type 1
  // leave other types alone.
  cardStore.upsertMany([
    makeCard(1, { parent_id: null, nb_children: 6, nb_finished_children: 2, nb_completed_pct: 33 }),
    ...[0, 1, 2, 3, 4].map((place) =>
      makeCard(10 + place, {
        groups: [inGroup(1, place), ...(place === 1 ? [inGroup(3, 0, 2)] : [])],
        finished: place < 2,
        state: place < 2 ? 'closed' : 'undecided',
      }),
    ),
    makeCard(20, { groups: [inGroup(2, 0)] }),
  ])
})

describe('places in groups', () => {
  // Card 11 leaves place 1 for 3, so 12 and 13 each move down one. Card 20 comes from another
  // group and just pushes others back; without a place, it goes to the end.
  it.each([
    { card: 11, to: 3, places: { 10: 0, 12: 1, 13: 2, 11: 3, 14: 4 } },
    { card: 13, to: 1, places: { 10: 0, 13: 1, 11: 2, 12: 3, 14: 4 } },
    { card: 20, to: 1, places: { 10: 0, 20: 1, 11: 2, 12: 3, 13: 4, 14: 5 } },
    { card: 20, to: undefined, places: { 10: 0, 11: 1, 12: 2, 13: 3, 14: 4, 20: 5 } },
  ])('shift when card $card goes to $to', ({ card, to, places }) => {
    cardStore.relocate(cardStore.get(card), cardGroupStore.get(1), to)
    expect(placesIn(1)).toEqual(places)
  })

  it('close up behind a card that moves to another group of the type, and the counters follow', () => {
    cardStore.relocate(cardStore.get(11), cardGroupStore.get(2), 0)
    expect(placesIn(1)).toEqual({ 10: 0, 12: 1, 13: 2, 14: 3 })
    expect(placesIn(2)).toEqual({ 11: 0, 20: 1 })
    // Card 11 is finished: group 1 goes from 2 of 5 to 1 of 4, group 2 from 0 of 1 to 1 of 2.
    expect([countsOf(1), countsOf(2)]).toEqual([
      [4, 1, 25],
      [2, 1, 50],
    ])
    // Groups of other types keep the card.
    expect(placesIn(3)).toEqual({ 11: 0 })
    expect(childCounts()).toEqual([6, 2, 33])
  })

  it('are kept in all groups of a type until the card leaves the type', () => {
    const card = cardStore.get(11)
    // Unlike `relocate`, this leaves the card in group 1 as well.
    cardStore.addToGroup(card, cardGroupStore.get(2), 0)
    expect([placesIn(1)[11], placesIn(2)[11]]).toEqual([1, 0])
    cardStore.removeCardFromGroupType(card, { id: 1 })
    expect(card.groups.map(({ id }) => id)).toEqual([3])
    expect([countsOf(1)[0], countsOf(2)[0], placesIn(2)]).toEqual([4, 1, { 20: 0 }])
  })

  it('are those of one board: other boards and archived cards stay', () => {
    cardStore.upsertMany([
      makeCard(30, { parent_id: 2, groups: [inGroup(1, 4)] }),
      makeCard(31, { is_archived: true, groups: [inGroup(1, 4)] }),
    ])
    cardStore.removeFromGroup(cardStore.get(10), cardGroupStore.get(1))
    // Cards 11 to 14 close up. Card 30 has another parent and 31 is archived, so both keep place
    // 4.
    expect(placesIn(1)).toEqual({ 11: 0, 12: 1, 13: 2, 14: 3, 30: 4, 31: 4 })
  })
})

it('shifts the whole workspace for a move in its order, and tells of it once', () => {
  const changed = vi.fn()
  const off = cardStore.on('changed', changed)
  cardStore.reorderCards(cardStore.get(10), 13, 10)
  off()
  const order = cardStore.scopedByParent({ id: 1 }).queryByOrder(null, true).pluck('id')
  expect(order).toEqual([11, 12, 13, 10, 14, 20])
  // Several cards shift, yet listeners must hear of them as one change.
  expect(changed).toHaveBeenCalledOnce()
})

describe('counters', () => {
  it('follow cards through the archive and back, once', () => {
    const card = cardStore.get(11)
    cardStore.archive(card)
    cardStore.archive(card)
    // The archived card keeps place 1 while 12 closes up to it, so the two share a number.
    expect([childCounts(), countsOf(1), placesIn(1)]).toEqual([
      [5, 1, 20],
      [4, 1, 25],
      { 10: 0, 11: 1, 12: 1, 13: 2, 14: 3 },
    ])
    cardStore.restore(card)
    cardStore.restore(card)
    expect([childCounts(), countsOf(1), placesIn(1)[11]]).toEqual([[6, 2, 33], [5, 2, 40], 4])
  })

  it('follow the state of all cards of a group, whose own name for it goes', () => {
    cardStore.update(cardStore.get(12), { state_alias_id: 1 })
    cardStore.setCardsStateFromGroup({ id: 1 }, 'completed')
    expect(cardStore.get(12).state_alias_id).toBeNull()
    // Cards 12, 13 and 14 become finished, which makes 5 of 6. Card 11 was finished before, so
    // group 3 keeps the zero it was given.
    expect([childCounts(), countsOf(1), countsOf(3)]).toEqual([
      [6, 5, 83],
      [5, 5, 100],
      [1, 0, 0],
    ])
  })

  it('follow a card that the server has moved', () => {
    cardStore.upsert(makeCard(2, { parent_id: null }))
    // Parent 2 has to be held first, or there would be no counters to raise. The card now comes
    // without its group, so group 1 loses it too.
    cardStore.upsert(makeCard(10, { parent_id: 2, finished: true }))
    expect([childCounts(1), childCounts(2), countsOf(1)]).toEqual([
      [5, 1, 20],
      [1, 1, 100],
      [4, 1, 25],
    ])
  })

  it('of an answer stand against what follows from the other cards in it', () => {
    cardStore.upsertMany([
      makeCard(1, { parent_id: null, nb_children: 6, nb_finished_children: 3, nb_completed_pct: 50 }),
      makeCard(12, { finished: true, groups: [inGroup(2, 0)] }),
      makeCard(13, { groups: [inGroup(1, 2)] }),
    ])
    // Card 1 came with its own numbers, so the newly finished card 12 isn't added on top: 3, not
    // 4. The groups weren't in the answer, so theirs are adjusted.
    expect([childCounts(), countsOf(1), countsOf(2)]).toEqual([
      [6, 3, 50],
      [4, 2, 50],
      [2, 1, 50],
    ])
    // Place 2 of card 13 came with the answer and isn't shifted again; 14 was not in it and closes
    // up from 4 to 3.
    expect(placesIn(1)).toEqual({ 10: 0, 11: 1, 13: 2, 14: 3 })
  })

  it('of groups came before a whole list, and stay', () => {
    // `takeOver` replaces card 12 without touching a counter, whereas a like change through
    // `upsertMany` adjusts both groups.
    cardStore.takeOver([makeCard(12, { finished: true, groups: [inGroup(2, 1)] })])
    expect([childCounts(), countsOf(1), countsOf(2)]).toEqual([
      [6, 2, 33],
      [5, 2, 40],
      [1, 0, 0],
    ])
  })
})

describe('links', () => {
  const link = { is_link: true, link: { id: 12 }, project_id: 2, parent_id: 1 } satisfies Partial<Card>

  beforeEach(() => {
    cardStore.upsertMany([
      makeCard(40, { ...link, link_has_own_attributes: false }),
      makeCard(41, { ...link, link_has_own_attributes: true }),
    ])
  })

  it('show what their card shows, mirrors its state as well', () => {
    // The mirror gets an alias of its own, which must go once the state of the linked card
    // changes.
    cardStore.update(cardStore.get(40), { state_alias_id: 1 })
    cardStore.update(cardStore.get(12), { title: 'New', state: 'closed', finished: true })
    const [mirror, own] = [cardStore.get(40), cardStore.get(41)]
    expect([mirror.title, mirror.state, own.title, own.state]).toEqual(['New', 'closed', 'New', 'undecided'])
    expect(mirror.state_alias_id).toBeNull()
    // The card and its mirror are both children of card 1.
    expect(childCounts()).toEqual([6, 4, 67])
  })

  it('are broken as long as their card is gone', () => {
    cardStore.remove(cardStore.get(12))
    expect(cardStore.isValidMirror(cardStore.get(40))).toBe(false)
    cardStore.insert(makeCard(12))
    expect(cardStore.isValidMirror(cardStore.get(40))).toBe(true)
  })
})

describe('temporary cards', () => {
  it('stand at the end and count only when the server has saved them', () => {
    const groups = [cardGroupStore.get(1), null, makeGroup(2, { card_state: 'completed' })]
    const board = cardStore.get(1)
    const [first, second] = ['One', 'Two'].map((title) => cardStore.createTemporaryCard(board, title, groups))
    // Both follow the last card, 20, and the last place in group 1, which is 4; the second also
    // reckons with the first.
    expect([first.position, second.position, placesIn(1)[second.id]]).toEqual([21, 22, 6])
    // The state comes from the group with a `card_state`, yet a finished temporary card leaves the
    // counters alone.
    expect([first.state, first.finished, childCounts(), countsOf(1)[0]]).toEqual([
      'completed',
      true,
      [6, 2, 33],
      5,
    ])
    expect(cardStore.textIndex.search('one')).toEqual([])

    const answer = makeCard(50, { title: 'One', groups: [inGroup(1, 5)], finished: true })
    // The same object takes on the saved id, so references to it stay good. Now it is counted: 3
    // of 7 children are finished, and 3 of 6 in the group.
    expect(cardStore.confirmTemporaryCard(first, answer)).toBe(first)
    expect([first.id, cardStore.isTemporaryCard(first), childCounts(), countsOf(1)]).toEqual([
      50,
      false,
      [7, 3, 43],
      [6, 3, 50],
    ])
    expect(cardStore.textIndex.search('one')).toEqual(['50'])
  })

  it('stand at the end before the others are loaded', () => {
    cardStore.removeMany(cardStore.query({ parent_id: 1 }).toArray())
    // The counters are set after the removal, to stand for six children and five cards that aren't
    // held. New positions follow from them: 6 + 1 on the board and, counted from zero, place 5 in
    // the group.
    cardGroupStore.update({ id: 1, nb_cards: 5 })
    const board = cardStore.update({ id: 1, nb_children: 6 })
    const typed = ['One', 'Two'].map((title) =>
      cardStore.createTemporaryCard(board, title, cardGroupStore.get(1)),
    )
    expect(typed.map(({ id, position }) => [position, placesIn(1)[id]])).toEqual([
      [7, 5],
      [8, 6],
    ])
  })

  it('give way to the saved card that a list brought before the answer', () => {
    const typed = cardStore.createTemporaryCard(cardStore.get(1), 'One')
    const [loaded] = cardStore.takeOver([makeCard(50)])
    // Two objects now stand for one card. The loaded one wins, the typed one is removed, and the
    // count stays at 6.
    expect(cardStore.confirmTemporaryCard(typed, makeCard(50, { title: 'One' }))).toBe(loaded)
    expect([cardStore.exists(typed.id), childCounts()[0]]).toEqual([false, 6])
  })
})

describe('scopes', () => {
  it('leave templates out and find cards at any depth', () => {
    // Ids in a path are strings, which is why the scope compares with `String(parent.id)`.
    const path = [
      { id: '1', title: '', ref: 0 },
      { id: '10', title: '', ref: 10 },
    ]
    cardStore.upsertMany([makeCard(60, { parent_id: 10, path }), makeCard(61, { is_template: true })])
    expect(cardStore.scopedByParent({ id: 1 }).exists(61)).toBe(false)
    expect(cardStore.scopedByParent({ id: 1 }, false, true).query().pluck('id')).toEqual([60])
    expect(cardStore.isCardDescendantOf(cardStore.get(60), { id: 1 })).toBe(true)
  })

  it('order the cards of a group by their places in it', () => {
    cardStore.relocate(cardStore.get(14), cardGroupStore.get(1), 0)
    const view = cardStore.scopedByParentAndGroup({ id: 1 }, { id: 1 }, false)
    // `matchGroup` notes each card's place and the sort uses it; by number alone, 14 would come
    // last.
    expect(view.queryByOrder().pluck('id')).toEqual([14, 10, 11, 12, 13])
  })

  it.each([
    { value: 'b', matchMissing: false, found: [10] },
    { value: 7, matchMissing: false, found: [11] },
    { value: 'x', matchMissing: true, found: [12, 13, 14, 20] },
  ])('find $value in fields', ({ value, matchMissing, found }) => {
    const field = { id: 9, name: 'Field', type: 'text' } as const
    cardStore.update(cardStore.get(10), { attributes: [{ ...field, value: 'b' }] })
    cardStore.update(cardStore.get(11), { attributes: [{ ...field, value: [{ id: 7 }] }] })
    // Value 7 is found through the id of a list item. Cards 10 and 11 have the field with other
    // values, so `matchMissing` doesn't let them in for `x`.
    const view = cardStore.scopedByAttributeValue({ id: 1 }, 9, value, false, matchMissing)
    expect(view.query().pluck('id')).toEqual(found)
  })
})
