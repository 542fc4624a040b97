import { expect, it } from 'vitest'
import type { Services } from '@/app/registry'
import type { Card, Id, Project } from '@/services/records'
import { post, url } from '../../../../server/testServer'
import { load, openClient } from './testClient'

/** The same row of numbers for the same seed. */
function numbers(seed: number) {
  return (below: number) => {
    seed = (seed * 1_103_515_245 + 12_345) % 2 ** 31
    return Math.floor((seed / 2 ** 31) * below)
  }
}

const placesOf = ({ groups }: Card) => groups.map(({ id, position }) => `${id}:${position}`).sort()

/** All that must be the same everywhere. */
function stateOf({ cardGroupStore, cardStore }: Services, project: Project) {
  const cards = cardStore
    .scopedByProject(project, false)
    .query()
    .toArray()
    .map((card) => {
      const { id, parent_id, position, state, state_alias_id, nb_children, nb_finished_children } = card
      // Links show the counters of their cards.
      const counts = card.is_link ? [] : [nb_children, nb_finished_children, card.nb_completed_pct]
      return [
        id,
        `in ${parent_id} at ${position}`,
        state,
        process.env.NOALIAS ? '' : state_alias_id,
        ...placesOf(card),
        ...counts,
      ].join(' ')
    })
  const groups = cardGroupStore
    .scopedByAvailableForChildren(project.top_level_card, false)
    .query()
    .toArray()
    .map(({ id, position, nb_cards, nb_finished_cards, progress }) =>
      ['group', id, `at ${position}`, nb_cards, nb_finished_cards, progress].join(' '),
    )
  return [...cards, ...groups].sort()
}

const SEED = Number(process.env.SEED ?? 1)
const N = Number(process.env.N ?? 60)
const WAIT = Number(process.env.WAIT ?? 0)
const ONLY = process.env.ONLY?.split(',')

it('two people who move cards at the same time end with the same board', { timeout: 200_000 }, async () => {
  const clients = [await openClient('ada', 'spring-launch'), await openClient('ben', 'spring-launch')]
  const random = numbers(SEED)
  const pick = <T>(list: readonly T[]): T => list[random(list.length)]
  const log: string[] = []
  const archived: Id[] = []

  for (let i = 0; i < N; i++) {
    const client = random(2)
    const { services, project } = clients[client]
    const { cardActions, cardGroupActions, cardGroupStore, cardStore } = services
    const board = project.top_level_card
    const cards = cardStore
      .scopedByParent(board, false)
      .query()
      .filter((card) => !card.is_link && !card._temp)
      .toArray()
    const groups = cardGroupStore.scopedByAvailableForChildren(board, false).query().toArray()
    const card = pick(cards)
    const group = pick(groups)
    let done = () => {}
    const ended = new Promise<void>((resolve, reject) => {
      done = resolve
      setTimeout(() => reject(new Error(log.join('\n'))), 3000)
    })
    ended.catch(() => {})
    const operations = {
      relocate: () => cardActions.relocate(card, group, random(4), done, done),
      relocateToEnd: () => cardActions.relocate(card, group, null, done, done),
      addToGroup: () => cardActions.addToGroup(card, group, random(3), done, done),
      toggleGroup: () => cardActions.toggleGroup(card, group, done, done),
      moveInUngrouped: () => cardActions.moveInUngrouped(card, 1 + random(20), done, done),
      removeFromGroupType: () =>
        cardActions.removeFromGroupType(card, { id: group.type_id! }, pick([null, 3]), done, done),
      complete: () => cardActions.toggleMarkAsCompleted(card, done, done),
      setState: () =>
        cardActions.setState(
          card,
          { id: pick(['closed', 'undecided', group.card_state ? group.id : 'waiting']) },
          done,
          done,
        ),
      create: () =>
        cardActions.createMany(board, `One ${i}\nTwo ${i}`, pick([null, group]), null, done, done),
      duplicate: () => cardActions.duplicate(card, done, done),
      archive: () => {
        archived.push(card.id)
        cardActions.archive(card, done, done)
      },
      restore: () => {
        const old = cardStore.tryGet(archived.pop())
        if (old) cardActions.restore(old, done, done)
        else done()
      },
      remove: () => cardActions.delete(card, done, done),
      moveGroup: () => cardGroupActions.move(group, 1 + random(4), done, done),
      groupState: () => cardGroupActions.setCardsState(group, pick(['completed', 'undecided']), done, done),
      archiveGroup: () => cardGroupActions.archive(group, random(2) === 1, done, done),
      createGroup: () => cardGroupActions.create({ id: group.type_id! }, board, `Group ${i}`, done, done),
    } satisfies Record<string, () => unknown>
    const names = (ONLY ?? Object.keys(operations)) as (keyof typeof operations)[]
    const name = pick(names)
    const refused = random(6) === 0
    if (refused) {
      const rule = { path: '/api/1.0/', status: 400, error: 'Not now' }
      await post(
        '/test/rules',
        ['POST', 'PUT', 'DELETE'].map((method) => ({ ...rule, method })),
      )
    }
    log.push(
      `${i} ${client ? 'ben' : 'ada'} ${name} card ${card.id} group ${group.id}${refused ? ' refused' : ''}`,
    )
    operations[name]()
    if (WAIT || refused || random(Number(process.env.PAR ?? 3))) await ended
    if (refused) await fetch(`${url}/test/rules`, { method: 'DELETE' })
    if (WAIT) await new Promise((resolve) => setTimeout(resolve, WAIT))
  }
  await new Promise((resolve) => setTimeout(resolve, 2500))
  const [ada, ben] = clients.map(({ services, project }) => stateOf(services, project))
  const { services, project } = clients[1]
  services.cardStore.removeAll()
  services.cardGroupStore.removeAll()
  await load(services, project)
  const reloaded = stateOf(services, project)
  if (process.env.LOG) console.log(log.join('\n'))
  expect(ada, 'ada').toEqual(reloaded)
  expect(ben, 'ben').toEqual(reloaded)
})
