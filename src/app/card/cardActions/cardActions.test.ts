import { expect, it, vi } from 'vitest'
import type { Card, CardGroup } from '@/services/records'
import { acceptWrites, openClient, refuseWrites, stateOf } from './testClient'

type Client = Awaited<ReturnType<typeof openClient>>

const open = () => openClient('ada', 'spring-launch')

/** A card of the main board in a group, with others behind it, and another group of the same type. */
function someCard({ services: { cardGroupStore, cardStore }, project }: Client) {
  const board = project.top_level_card
  const groups = cardGroupStore.scopedByAvailableForChildren(board, false).query().toArray()
  const cardsIn = (group: CardGroup) => cardStore.scopedByParentAndGroup(board, group, false).queryByOrder()
  const group = groups.find((one) => one.scope === 'project' && cardsIn(one).length > 2)!
  const other = groups.find(({ id, type_id }) => id !== group.id && type_id === group.type_id)!
  return {
    board,
    card: cardsIn(group).first()!,
    group,
    other,
    titlesIn: (one: CardGroup) => cardsIn(one).pluck('title'),
  }
}

it(
  'leaves no trace of a refused write, says why, and lets the next one through',
  { timeout: 30_000 },
  async () => {
    const client = await open()
    const { cardActions } = client.services
    const { card, group, other } = someCard(client)
    const before = stateOf(client.services, client.project)
    type Ended = () => void
    const writes: Record<string, (done: Ended, failed: Ended) => void> = {
      relocate: (...ended) => cardActions.relocate(card, other, 0, ...ended),
      addToGroup: (...ended) => cardActions.addToGroup(card, other, 0, ...ended),
      removeFromGroup: (...ended) => cardActions.removeFromGroup(card, group, ...ended),
      removeFromGroupType: (...ended) =>
        cardActions.removeFromGroupType(card, { id: group.type_id! }, 1, ...ended),
      moveInUngrouped: (...ended) => cardActions.moveInUngrouped(card, card.position + 5, ...ended),
      archive: (...ended) => cardActions.archive(card, ...ended),
    }
    await refuseWrites()
    for (const [name, write] of Object.entries(writes)) {
      const done = vi.fn()
      await new Promise<void>((failed) => write(done, failed))
      expect(stateOf(client.services, client.project), name).toEqual(before)
      expect(done).not.toHaveBeenCalled()
      expect(client.alerts.splice(0)).toEqual(['Not now'])
    }
    await acceptWrites()
    await new Promise<void>((done) => cardActions.relocate(card, other, 0, () => done()))
    expect(card.groups.some(({ id }) => id === other.id)).toBe(true)
  },
)

it('creates a card for each line; refused lines go back to where they were typed', async () => {
  const client = await open()
  const { board, group, titlesIn } = someCard(client)
  const { cardActions, cardStore } = client.services
  const before = titlesIn(group)
  const saved = new Promise<Card[]>((done) =>
    cardActions.createMany(board, ' One \n \nTwo', group, null, done),
  )
  expect(titlesIn(group)).toEqual([...before, 'One', 'Two'])
  const cards = await saved
  expect(cards.map(({ id, title }) => [typeof id, title])).toEqual([
    ['number', 'One'],
    ['number', 'Two'],
  ])
  expect(cards.some((card) => card._temp || cardStore.isLocked(card))).toBe(false)

  await refuseWrites()
  const text = await new Promise<string>((failed) =>
    cardActions.createMany(board, 'Three', group, null, undefined, failed),
  )
  expect(text).toBe('Three')
  expect(titlesIn(group)).toEqual([...before, 'One', 'Two'])
  expect(client.alerts).toEqual(['Not now'])
})

it(
  'sends cards that were created and moved without a connection once, in order',
  { timeout: 30_000 },
  async () => {
    const client = await open()
    const { board, card, group, other, titlesIn } = someCard(client)
    const { cardActions, cardGroupStore, cardStore, offlineSync } = client.services
    const [before, otherBefore] = [titlesIn(group), titlesIn(other)]
    client.connectivity.connected = false
    const [[,], [second]] = cardActions.createMany(board, 'One\nTwo', group)
    cardActions.createMany(board, 'Three', group)
    cardActions.relocate(second, other, 0)
    cardActions.relocate(card, other, 0)
    const expected = [
      [...before.slice(1), 'One', 'Three'],
      [card.title, 'Two', ...otherBefore],
    ]
    expect([titlesIn(group), titlesIn(other)]).toEqual(expected)

    // The server takes the first cards, but nobody hears its answer.
    const { fetch } = globalThis
    vi.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...request) => {
      await fetch(...request)
      throw new TypeError('The connection is gone')
    })
    client.connectivity.connected = true
    await offlineSync.sync()
    offlineSync.cancelReplay()
    expect(offlineSync.queue).toHaveLength(4)
    await offlineSync.sync()
    expect(offlineSync.queue).toHaveLength(0)

    expect([titlesIn(group), titlesIn(other)]).toEqual(expected)
    const here = stateOf(client.services, client.project)
    await cardStore.loader().loadAllCardsOf(client.project)
    await cardGroupStore.loader().loadAllAvailableForCard(board)
    expect(stateOf(client.services, client.project)).toEqual(here)
  },
)
