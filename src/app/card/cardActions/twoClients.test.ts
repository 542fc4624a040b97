/*
 * Lets two clients loose on one board with 80 picked operations, some of them overlapping and some
 * refused by the server. Once all have ended, a further client loads the board afresh, and what it
 * reads is the measure for the other two. They must arrive there from their own writes and from
 * push messages that reach them unevenly.
 */
import { expect, it } from 'vitest'
import { chance, seeds, unevenNetwork } from '@/app/main/push/testNetwork'
import type { Card, Id } from '@/services/records'
import { acceptWrites, openClient, refuseWrites, stateOf } from './testClient'

it.for(seeds)(
  'two people who change a board at the same time end with the same one (seed %i)',
  { timeout: 180_000 },
  async (seed) => {
    const late = unevenNetwork(seed)
    const clients = [
      await openClient('ada', 'spring-launch', late),
      await openClient('ben', 'spring-launch', late),
    ]
    const { random, pick } = chance(seed)
    const writes: Promise<void>[] = []
    const archived: Id[] = []

    for (let i = 0; i < 80; i++) {
      const { services, project } = pick(clients)
      const { cardActions, cardGroupActions, cardGroupStore, cardStore } = services
      const board = project.top_level_card
      const isSaved = ({ is_link, _temp }: Card) => !is_link && !_temp
      const card = pick(cardStore.scopedByParent(board, false).query().filter(isSaved).toArray())
      const group = pick(cardGroupStore.scopedByAvailableForChildren(board, false).query().toArray())
      const type = { id: group.type_id! }
      const state = { id: pick(['closed', 'undecided', group.card_state ? group.id : 'waiting']) }
      // Until a card has been archived, and when the store doesn't hold the last one, `restore`
      // gets the card picked for this round.
      const old = cardStore.tryGet(archived.at(-1)) ?? card

      // Each operation calls `done` on success and on failure alike. A refused one would otherwise
      // never end, and `Promise.all` below would wait until the timeout.
      const operation = pick<(done: () => void) => unknown>([
        (done) => cardActions.relocate(card, group, random(4), done, done),
        (done) => cardActions.relocate(card, group, null, done, done),
        (done) => cardActions.addToGroup(card, group, random(3), done, done),
        (done) => cardActions.toggleGroup(card, group, done, done),
        (done) => cardActions.moveInUngrouped(card, 1 + random(20), done, done),
        (done) => cardActions.removeFromGroupType(card, type, pick([null, 3]), done, done),
        (done) => cardActions.toggleMarkAsCompleted(card, done, done),
        (done) => cardActions.setState(card, state, done, done),
        (done) => cardActions.createMany(board, `One ${i}\nTwo ${i}`, pick([null, group]), null, done, done),
        (done) => cardActions.duplicate(card, done, done),
        (done) => {
          archived.push(card.id)
          cardActions.archive(card, done, done)
        },
        (done) => cardActions.restore(old, done, done),
        (done) => cardActions.delete(card, done, done),
        (done) => cardGroupActions.create(type, board, `Group ${i}`).then(done, done),
        (done) => cardGroupActions.move(group, 1 + random(4)).then(done, done),
        (done) => cardGroupActions.archive(group, random(2) === 1).then(done, done),
        (done) =>
          cardGroupActions.setCardsState(group, pick(['completed', 'undecided'])).then(() => done(), done),
      ])
      const isRefused = random(6) === 0
      // The rules hold for both clients, so writes of earlier rounds that are still under way may
      // be refused too. This one is awaited in any case, so that it ends before `acceptWrites`
      // lifts them.
      if (isRefused) await refuseWrites()
      const ended = new Promise<void>((done) => void operation(done))
      writes.push(ended)
      // Some overlap with what comes next.
      if (isRefused || random(2)) await ended
      if (isRefused) await acceptWrites()
    }

    await Promise.all(writes)
    const { services, project } = await openClient('ada', 'spring-launch')
    const expected = stateOf(services, project)
    const patience = { timeout: 30_000, interval: 250 }
    // Push messages may still be on their way when the writes have ended, so each client is read
    // again every 250 ms for up to 30 seconds.
    for (const client of clients)
      await expect
        .poll(() => stateOf(client.services, client.project), {
          ...patience,
          message: client === clients[0] ? 'ada' : 'ben',
        })
        .toEqual(expected)
  },
)
