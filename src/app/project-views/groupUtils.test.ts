import { beforeEach, expect, test, vi } from 'vitest'
import type { DynamicGroup } from '@/app/card-groups/dynamicGroup'
import { inGroup, makeCard, makeGroup } from '@/app/card/store/fixtures'
import type { ListGroups } from '@/app/view-modes/cardEditing'
import type { Card, CardGroupType } from '@/services/records'
import { progressBars } from './boardUtils'
import { GroupUtils } from './groupUtils'
import { positionAmongGroups } from './dragging/positionAmongGroups'

const [doing, done] = [makeGroup(1, { title: 'Doing' }), makeGroup(2, { title: 'Done' })]
const team = makeGroup(5, { title: 'Team', type_id: 2 })
const card = makeCard(9, { groups: [inGroup(1, 0)] })

/** A group of the cards that hold a value, here none or the one card. */
const valueGroup = (id: string, held?: Card) =>
  ({
    ...makeGroup(0, { title: id }),
    id,
    is_dynamic: true,
    getCardStore: () => ({ exists: (id: unknown) => id === held?.id }),
    handleCardEnter: (_card: Card, append?: boolean) => log.push(`${append ? 'append' : 'set'} ${id}`),
    handleCardLeave: () => log.push(`clear ${id}`),
  }) as unknown as DynamicGroup

let log: string[] = []
const write =
  (name: string) =>
  (_card: Card, target: unknown, position?: number | null): void => {
    const titles = [target].flat().map((one) => (one as { title?: string }).title ?? 'type')
    log.push(`${name} ${titles.join()} ${position}`)
  }
const level = (groupType: object | null, oneGroupPerCard: boolean) => ({
  getGroupType: () => groupType as CardGroupType,
  oneGroupPerCard,
})
const levels = {
  status: level({ id: 1 }, true),
  tags: level({ id: 1 }, false),
  teams: level({ id: 2 }, true),
  field: level(null, false),
  nothing: level(null, true),
}
const [red, blue] = [valueGroup('red'), valueGroup('blue')]

beforeEach(() => (log = []))

test.each<[string, (keyof typeof levels)[], ListGroups, ListGroups, boolean, string[]]>([
  ['into another group', ['status'], [doing], [done], false, ['relocate Done 4']],
  ['as a copy', ['tags'], [doing], [done], true, ['addToGroup Done 4']],
  ['as a copy where one group is all', ['status'], [doing], [done], true, ['relocate Done 4']],
  ['out of its group', ['status'], [doing], [null], false, ['removeFromGroupType type 4']],
  ['among cards without a group', ['teams'], [null], [null], false, ['moveInUngrouped 4']],
  ['on a board without groups', ['nothing'], [null], [null], false, ['moveInUngrouped 4']],
  ['to another value', ['field'], [red], [blue], false, ['set blue']],
  ['to one more value', ['field'], [red], [blue], true, ['append blue']],
  ['to the value that it has', ['field'], [red], [valueGroup('blue', card)], false, []],
  ['away from its value', ['field'], [red], [null], false, ['clear red']],
  ['among cards without a value', ['field'], [null], [null], false, ['moveInUngrouped 4']],
  ['on two levels', ['status', 'teams'], [doing, null], [done, team], false, ['relocate Done,Team 4']],
])('a card dropped %s', async (_, names, source, target, isCopy, written) => {
  const isLocked = vi.fn().mockReturnValueOnce(true).mockReturnValue(false)
  const utils = new GroupUtils({
    boardContext: { getGroupBy: () => names.map((name) => levels[name]) as never },
    cardStore: { isLocked, unlocked: (_card, callback) => callback(card) },
    cardActions: {
      relocate: write('relocate'),
      addToGroup: write('addToGroup'),
      removeFromGroupType: write('removeFromGroupType'),
      moveInUngrouped: (_card, position) => log.push(`moveInUngrouped ${position}`),
    },
  })
  await utils.handleCardDropped(target, { card, from: source, position: 4, isCopy })
  expect(log).toEqual(written)
})

test('a board is as far as the cards that still count', () => {
  const states =
    'completed completed completed in_progress in_progress waiting undecided undecided dropped closed'
  const cards = states.split(' ').map((state) => ({ state }) as Card)
  expect(progressBars(cards).map(({ title, progress }) => [title, progress])).toEqual([
    ['Completed', 38],
    ['In Progress', 38],
  ])
  expect(progressBars(cards.slice(-2))).toEqual([])
})

test('a group takes the position of the one it passed last', () => {
  const at = (...positions: number[]) => positions.map((position) => ({ position }))
  expect(positionAmongGroups(at(1, 3, 4, 2), 1, 3)).toBe(4)
  expect(positionAmongGroups(at(4, 1, 2, 3), 3, 0)).toBe(1)
  expect(positionAmongGroups(at(1, 2), 1, 1)).toBeUndefined()
})
