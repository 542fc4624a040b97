/*
 * Drops a card into small lists and compares the position from `getNewPosition` with the expected
 * one. Lists without a group use workspace positions, lists with `group` the places among its
 * members.
 */
import { expect, test } from 'vitest'
import { inGroup, makeCard } from '@/app/card/store/fixtures'
import type { Card } from '@/services/records'
import { getNewPosition, type DroppedCard } from './newPosition'

const group = { id: 7 }
const hidden = (position: number) => makeCard(position, { title: 'hidden' })
const archived = (position: number) => makeCard(position, { is_archived: true })
/**
 * The added 100 keeps the workspace position far from the place in the group, so mixing them up
 * would show.
 */
const member = (position: number) => makeCard(100 + position, { groups: [inGroup(7, position)] })

/** Drops a card among the others, at an index, and says at which place it then stands. */
function drop(
  card: Card,
  others: Card[],
  index: number,
  more: Partial<DroppedCard> = {},
): number | undefined {
  // Builds the list as it is after the drop, so `others` must not contain the card.
  return getNewPosition({
    card,
    cards: others.toSpliced(index, 0, card),
    index,
    isShown: ({ title }) => title !== 'hidden',
    // Caps a drop at the end of a list: behind 12, card 20 would get 13 but gets 12.
    lastPosition: () => 12,
    ...more,
  })
}

const cards = (...positions: number[]) => positions.map((position) => makeCard(position))
const members = (...positions: number[]) => positions.map(member)

// Between 3 and 5, card 10 takes 5. Card 2 gets 4, as its leaving moves the 5 up by one. Behind a
// hidden card, the 3 is the only neighbour, and one less gives 2. The drops run while the table is
// built, so an error there fails the whole file.
test.each<[string, number | undefined, number | undefined]>([
  ['from further down, between 3 and 5', drop(makeCard(10), cards(3, 5, 8), 1), 5],
  ['from further up, between 3 and 5', drop(makeCard(2), cards(3, 5, 8), 1), 4],
  ['from further down, to the end', drop(makeCard(10), cards(3, 5, 8), 3), 9],
  ['from further up, to the end', drop(makeCard(2), cards(3, 5, 8), 3), 8],
  ['to the end, after the last card of the board', drop(makeCard(20), cards(3, 12), 2), 12],
  ['down in its list', drop(makeCard(1), cards(2, 3, 4), 2, { startIndex: 0 }), 3],
  ['up in its list', drop(makeCard(4), cards(1, 2, 3), 1, { startIndex: 3 }), 2],
  ['behind a hidden card', drop(makeCard(1), [hidden(2), makeCard(3)], 1, { startIndex: 0 }), 2],
  ['back to its place', drop(makeCard(2), cards(1, 3), 1, { startIndex: 1 }), undefined],
  ['among archived cards', drop(makeCard(9), [archived(3), archived(5)], 1), 5],
  ['into a group, between two', drop(makeCard(1), members(0, 1, 2), 1, { group }), 1],
  ['into a group, to its end', drop(makeCard(1), members(0, 1, 2), 3, { group }), 3],
  ['into a group, to its top', drop(makeCard(1), members(0, 1, 2), 0, { group }), 0],
  ['into an empty group', drop(makeCard(1), [], 0, { group }), undefined],
  ['into a group, behind its only card', drop(makeCard(1), members(0), 1, { group }), 1],
  ['down in its group', drop(member(0), members(1, 2, 3), 2, { group, startIndex: 0 }), 2],
  ['up in its group', drop(member(3), members(0, 1, 2), 1, { group, startIndex: 3 }), 1],
  ['into a group of archived cards', drop(makeCard(1), [archived(4)], 1, { group }), 0],
])('%s', (_, position, expected) => expect(position).toBe(expected))
