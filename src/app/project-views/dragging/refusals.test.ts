import { expect, test, vi } from 'vitest'
import { inGroup, makeCard, makeGroup } from '@/app/card/store/fixtures'
import { replaceService } from '@/app/registry'
import type { ListGroups } from '@/app/view-modes/cardEditing'
import { cardCounter } from '@/app/view-modes/card-list/cardCounter'
import { refusalOf } from './refusals'
import { rowDragOptions } from './rowDrag'

const [doing, done, secret] = [
  makeGroup(1, { title: 'Doing' }),
  makeGroup(2, { title: 'Done' }),
  makeGroup(3, { title: 'Secret' }),
]
const old = makeGroup(4, { title: 'Old', is_archived: true })
const card = makeCard(9, { groups: [inGroup(1, 0)] })
/** The cards that hold a value, this one too. */
const red = {
  ...makeGroup(6, { title: 'red' }),
  is_dynamic: true,
  getCardStore: () => ({ exists: () => true }),
}

test.each<[ListGroups, string | undefined]>([
  [[null], undefined],
  [[doing], undefined],
  [[done], undefined],
  [[old], 'Old archived.'],
  [[secret], "You don't have permissions to move cards inside Secret."],
  [[old, secret], 'Old archived.'],
  [[red], 'red already assigned to this card.'],
  [[makeGroup(8, { title: 'Below', scope: 'card' })], undefined],
])('the list of %j says why it refuses a card', (groups, refusal) => {
  replaceService('boardContext', { getProject: () => ({}) as never, getBoard: () => makeCard(1) })
  replaceService('rolePermissions', {
    isAllowedInProject: (_project, _type, _actions, id) => id !== secret.id,
  })
  expect(refusalOf(groups, [doing, null], card)).toBe(refusal)
})

test('a card stays out of groups where it is already, and of those of another board', () => {
  const to = (group: typeof doing) => refusalOf([group], [done], card)
  expect(to(doing)).toBe('This card is already in Doing.')
  replaceService('boardContext', { getProject: () => ({}) as never, getBoard: () => makeCard(77) })
  expect(to(done)).toBe("You can't move cards that don't belong to this board inside Done.")
})

test('counters tell the limit and the matches', () => {
  const shown = [cardCounter(12), cardCounter(20, 20), cardCounter(21, 20, 3), cardCounter(2, null, 0)]
  expect(shown.map(({ text, isOver }) => [text, isOver])).toEqual([
    ['12', false],
    ['20/20', false],
    ['21/20 (3)', true],
    ['2 (0)', false],
  ])
})

test('the blocks of a table refuse what they can without waiting for the server to judge their rules', () => {
  const level = { getGroupType: () => ({ id: 1 }) }
  const board = { getProject: () => ({}), getBoard: () => makeCard(1), getFirstGroupBy: () => level }
  replaceService('boardContext', board as never)
  replaceService('rolePermissions', { isAllowedInProject: () => true })
  const unanswered = vi.fn()
  replaceService('cardsService', { check_valid_groups: { prepare: () => ({ get: unanswered }) } } as never)
  const lists = [doing, old, { ...done, validation_rule: '{Owner}!=empty' }].map((group) => ({
    owner: { getGroups: () => [group], place: { refusal: '' } },
  }))
  const report = vi.fn()

  const { disabledLists } = rowDragOptions({ viewport: () => document.body, edges: {} })
  disabledLists!({ item: card, source: lists[0] } as never, lists as never, report)
  expect(unanswered).toHaveBeenCalledOnce()
  expect(report).toHaveBeenCalledWith([lists[1]])
  expect(lists[1].owner.place.refusal).toBe('This group is archived.')
})
