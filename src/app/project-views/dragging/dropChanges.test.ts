import { expect, test } from 'vitest'
import type { DynamicGroup } from '@/app/card-groups/dynamicGroup'
import { inGroup, makeCard, makeGroup } from '@/app/card/store/fixtures'
import { replaceService } from '@/app/registry'
import type { CardDrop, ListGroups } from '@/app/view-modes/cardEditing'
import type { Card } from '@/services/records'
import { changesOf, isMade, writeChanges } from './dropChanges'

const [doing, done, later] = ['Doing', 'Done', 'Later'].map((title, index) => makeGroup(index + 1, { title }))
const team = makeGroup(5, { title: 'Team', type_id: 2 })
const card = makeCard(9, { groups: [inGroup(1, 0)] })
/**
 * Its second label decides between `removeFromGroup` and `removeFromGroupType` when it is dragged
 * out of 'Doing'.
 */
const labelled = makeCard(10, { groups: [inGroup(1, 0), inGroup(3, 0)] })

let log: string[] = []
/** A group of the cards that hold a value, here none or the one card. */
const valueGroup = (id: string, held?: Card) =>
  ({
    ...makeGroup(0, { title: id }),
    id,
    is_dynamic: true,
    // Compares by identity, so only the very `card` object is in 'red', and no card is in 'blue'.
    getCardStore: () => ({ match: (card: Card) => card === held }),
    handleCardEnter: () => log.push(`enter ${id}`),
    handleCardLeave: () => log.push(`leave ${id}`),
  }) as unknown as DynamicGroup
const [red, blue] = [valueGroup('red', card), valueGroup('blue')]

const levels = {
  status: { oneGroupPerCard: true },
  labels: { oneGroupPerCard: false },
  owners: { oneGroupPerCard: false },
  size: { oneGroupPerCard: true },
}

/**
 * Groups in a list are joined by a comma, as in 'Done,Team'. An object without a title is logged
 * as 'type', so in 'type 4' the 4 is the position and not an id.
 */
const nameOf = (given: unknown): string =>
  Array.isArray(given)
    ? given.map(nameOf).join()
    : typeof given === 'number'
      ? `${given}`
      : ((given as { title?: string }).title ?? 'type')
/**
 * Leaves out the card and the two callbacks. An undefined position would throw in `nameOf`, so a
 * row without one must not get as far as a card action.
 */
const write =
  (name: string) =>
  (_card: Card, ...given: unknown[]): void =>
    void log.push([name, ...given.filter((one) => typeof one !== 'function').map(nameOf)].join(' '))

// The names pick the levels, and both group lists follow their order. In 'in lanes' the owner's
// two requests come before the column's, while 'on two levels' puts both groups into one
// relocation.
test.each<[string, (keyof typeof levels)[], ListGroups, ListGroups, string[], Partial<CardDrop>?]>([
  ['into another group', ['status'], [doing], [done], ['relocate Done 4']],
  ['as a copy', ['labels'], [doing], [done], ['addToGroup Done 4'], { isCopy: true }],
  ['as a copy where one group is all', ['status'], [doing], [done], ['relocate Done 4'], { isCopy: true }],
  ['from one of its labels', ['labels'], [doing], [done], ['switchGroup Doing Done 4'], { card: labelled }],
  ['out of one of its labels', ['labels'], [doing], [null], ['removeFromGroup Doing'], { card: labelled }],
  ['out of its only label', ['labels'], [doing], [null], ['removeFromGroupType type 4']],
  ['among cards without a group', ['status'], [null], [null], ['moveInUngrouped 4']],
  ['on a board without groups', [], [null], [null], ['moveInUngrouped 4']],
  ['from one of its owners', ['owners'], [red], [blue], ['enter blue', 'leave red']],
  ['to one more owner', ['owners'], [red], [blue], ['enter blue'], { isCopy: true }],
  ['to another size', ['size'], [red], [blue], ['enter blue']],
  ['to the value that it has', ['size'], [blue], [red], []],
  ['away from its value', ['size'], [red], [null], ['leave red']],
  ['on two levels', ['status', 'status'], [doing, null], [done, team], ['relocate Done,Team 4']],
  [
    'in lanes',
    ['owners', 'status'],
    [red, doing],
    [blue, later],
    ['enter blue', 'leave red', 'relocate Later 4'],
  ],
  [
    'within its column',
    ['owners', 'status'],
    [red, doing],
    [blue, doing],
    ['enter blue', 'leave red'],
    { position: undefined },
  ],
])('a card dropped %s', (_, names, from, groups, written, more) => {
  log = []
  replaceService('cardActions', {
    relocate: write('relocate'),
    addToGroup: write('addToGroup'),
    switchGroup: write('switchGroup'),
    removeFromGroup: write('removeFromGroup'),
    removeFromGroupType: write('removeFromGroupType'),
    moveInUngrouped: write('moveInUngrouped'),
  })
  // `more` comes last, so its `position: undefined` replaces the 4. A column that stays the same
  // then needs no request.
  const drop = { card, position: 4, isCopy: false, from, groups, ...more }
  const all = changesOf({ ...drop, levels: names.map((name) => levels[name]) })
  for (const changes of all)
    writeChanges(
      drop.card,
      changes,
      drop.position,
      () => {},
      () => {},
    )
  expect(log).toEqual(written)
})

test('a card in another group is without that label, but not without a column', () => {
  // The card is in 'Doing' and not in 'Done'. That is enough to be without a label, but where a
  // card has one group at a time, another group of the same type means that it has moved on rather
  // than out.
  const isOut = (isAlone: boolean) => isMade(card, { from: done, to: null, isAlone })
  expect([isOut(false), isOut(true)]).toEqual([true, false])
})
