/*
 * Runs the actions on groups and group types against a test server, with a client opened for one
 * user and one workspace. The tests compare the stores before and after a write, and steer the
 * server by rules that refuse writes or lose answers. Such rules outlive a single call, so a test
 * that refuses writes accepts them again at its end.
 */
import { expect, it, vi } from 'vitest'
import { acceptWrites, openClient, refuseWrites, stateOf } from '@/app/card/cardActions/testClient'
import { post } from '../../../server/testServer'

const open = () => openClient('ada', 'spring-launch')

it('puts the states of cards back when the server refuses them', async () => {
  const { services, project, alerts } = await open()
  const { cardGroupActions, cardGroupStore } = services
  const group = cardGroupStore
    .scopedByAvailableForChildren(project.top_level_card, false)
    .query()
    .sortBy('-nb_cards')
    .first()!
  // Taken before the write, as the comparison after the refusal needs the states from before the
  // cards changed.
  const before = stateOf(services, project)
  await refuseWrites()
  const write = cardGroupActions.setCardsState(group, 'completed')
  // The write is not awaited yet, so this shows that the store changes before the server answers.
  // The refusal then has to undo it.
  expect(group.progress).toBe(100)
  await expect(write).rejects.toThrow('Not now')
  expect(stateOf(services, project)).toEqual(before)
  expect(alerts).toEqual(['Not now'])
  await acceptWrites()
})

it('takes the counters of a group from the answer to a write', async () => {
  const { cardGroupActions, cardGroupStore } = (await open()).services
  const group = cardGroupStore.query().first()!
  const { nb_cards } = group
  // Puts a wrong count in the store only. The update sends just a title, so the right count can
  // come back only from the server's answer.
  cardGroupStore.update(group, { nb_cards: 99 })
  await cardGroupActions.update(group, { title: 'Renamed' })
  expect(group.nb_cards).toBe(nb_cards)
})

it('tells tables of a new name, and removes a type that only this workspace had with its groups', async () => {
  const { services, project } = await open()
  const { cardGroupActions, cardGroupStore, cardGroupTypeActions, cardGroupTypeStore, cardStore } = services
  const { appEvents } = await import('@/app/common/appEvents')
  const renamed = vi.fn()
  appEvents.on('tableColumnsRenamed', renamed)
  const board = project.top_level_card
  const type = await cardGroupTypeActions.create({ name: 'Phase', scope: 'org' }, null, project)
  expect(cardGroupTypeStore.get(type.id)).toBe(type)

  await cardGroupTypeActions.update(type, { name: 'Stage' })
  await cardGroupTypeActions.update(type, { icon: 'flag' })
  // One call for two updates: the change of icon tells tables nothing. The new name comes first,
  // the old one second.
  expect(renamed.mock.calls).toEqual([['Stage', 'Phase']])

  const group = await cardGroupActions.create(type, board, 'First')
  const card = cardStore.scopedByParent(board, false).query().first()!
  // addToGroup reports its end through a callback, hence the promise. The card must be in the
  // group before the type goes, or the last check would prove nothing.
  await new Promise((done) => services.cardActions.addToGroup(card, group, 0, done))
  await cardGroupTypeActions.disableOrDelete(type, project)
  expect([cardGroupTypeStore.exists(type.id), cardGroupStore.exists(group.id)]).toEqual([false, false])
  expect(card.groups.some(({ type_id }) => type_id === type.id)).toBe(false)
})

it('finds a new group, and a new name, whose answer got lost', async () => {
  const { services, project, alerts } = await open()
  const { cardGroupActions, cardGroupStore } = services
  const board = project.top_level_card
  const { type_id } = cardGroupStore.scopedByAvailableForChildren(board, false).query().first()!
  const path = `/cards/${board.id}/groups`
  // One rule for the POST that creates the group and one for the PUT that renames it, each used up
  // after one request. The user must see no alert in either case.
  await post(
    '/test/rules',
    ['POST', 'PUT'].map((method) => ({ method, path, times: 1, loseAnswer: 502 })),
  )
  const group = await cardGroupActions.create({ id: type_id! }, board, 'Found again')
  expect([cardGroupStore.get(group.id).title, alerts]).toEqual(['Found again', []])
  await cardGroupActions.update(group, { title: 'Renamed' })
  expect([group.title, alerts]).toEqual(['Renamed', []])
})
