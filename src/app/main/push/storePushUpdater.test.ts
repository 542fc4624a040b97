/*
 * Drives one client's stores against the test server while a second caller changes the same board
 * through plain API requests, and checks what the stores make of the news. The first test plays a
 * hundred random changes over an uneven network and compares the outcome with a client opened
 * afterwards. The others go step by step through a locked card, an edited comment and deleted
 * groups. News arrives in its own time, so expectations about it are polled; a fixed wait stands
 * where nothing should change.
 */
import { expect, it } from 'vitest'
import { openClient, stateOf } from '@/app/card/cardActions/testClient'
import type { Card, CardComment, CardGroup } from '@/services/records'
import { as } from '../../../../server/testServer'
import { chance, seeds, unevenNetwork } from './testNetwork'

/** Ada watches a board, and somebody else is at work on the server. */
async function watchBoard(through?: Parameters<typeof openClient>[2]) {
  const { services, project } = await openClient('ada', 'spring-launch', through)
  const call = await as('ada')
  const remotely = async <Data>(method: string, path: string, body?: object) =>
    (await call(path, { method, body })).data as Data
  const theirCards = () => remotely<Card[]>('GET', `/projects/${project.id}/cards?per_page=1000&sort=smart`)
  const theirGroups = () => remotely<CardGroup[]>('GET', `/cards/${project.top_level_card.id}/groups`)
  // The board needs a child that is no link, because isUpToDate answers false for links whatever
  // has happened.
  const card = services.cardStore
    .scopedByParent(project.top_level_card, false)
    .query({ is_link: false })
    .first()!
  return { services, project, card, remotely, theirCards, theirGroups }
}

it.for(seeds)('ends where the server is, whatever others do and however fast (seed %i)', async (seed) => {
  const { services, project, remotely, theirCards, theirGroups } = await watchBoard(unevenNetwork(seed))
  const { random, pick } = chance(seed)
  const top = project.top_level_card.id
  // Remembers what single archive requests put away, so that later rounds can restore it. Entries
  // stay in the list, so the latest one may be restored more than once.
  const archived = { cards: [] as Card[], groups: [] as CardGroup[] }

  for (let i = 0; i < 100; i++) {
    const cards = (await theirCards()).filter(({ parent_id, is_link }) => parent_id === top && !is_link)
    const [card, group] = [pick(cards), pick(await theirGroups())]
    const [ofCard, ofGroup] = [`/cards/${card.id}`, `/cards/${top}/groups/${group.id}`]
    const [group_id, state] = [
      [group.id],
      pick(['completed', 'undecided', group.card_state ? group.id : 'closed']),
    ]
    const [oldCard, oldGroup] = [archived.cards.at(-1), archived.groups.at(-1)]
    const batch = {
      operation: pick(['archive', 'restore', 'relocate', 'set_state', 'copy', 'add_to_group', 'delete']),
      params: { state: 'completed', group_id },
      with_archived: true,
      card_ids: [card.id, pick(cards).id],
    }
    // Every entry is built, and draws its numbers, before one is picked. So each round uses up the
    // same count of numbers whichever change it makes. Adding an entry alters what a given seed
    // does.
    const [method, path, body] = pick<[string, string, object?]>([
      ['POST', `${ofCard}/relocate`, { group_id, position: random(4) }],
      ['POST', `${ofCard}/relocate`, { position: 1 + random(20) }],
      ['POST', `${ofCard}/add-to-group`, { group_id, position: random(3) }],
      ['POST', `${ofCard}/remove-from-group`, { group_id: card.groups.slice(0, 1).map(({ id }) => id) }],
      ['PUT', ofCard, { state }],
      ['POST', `/cards/${top}/children`, { title: `Card ${i}`, group_id }],
      ['POST', `${ofCard}/archive`],
      ['DELETE', `/cards/${(oldCard ?? card).id}/archive`],
      ['DELETE', ofCard],
      ['POST', `${ofGroup}/relocate`, { position: 1 + random(4) }],
      ['POST', `${ofGroup}/set-cards-state`, { state: pick(['completed', 'undecided']) }],
      ['POST', `${ofGroup}/archive`, { archive_children: random(2) === 1 }],
      ['DELETE', `/cards/${top}/groups/${(oldGroup ?? group).id}/archive`, { restore_cards: true }],
      ['POST', `/projects/${project.id}/batch`, batch],
    ])
    await remotely(method, path, body)
    // The method matters too: as long as no card has been archived, the DELETE entry has this very
    // path.
    if (method === 'POST' && path === `${ofCard}/archive`) archived.cards.push(card)
    if (method === 'POST' && path === `${ofGroup}/archive`) archived.groups.push(group)
  }

  // Opened after the last change and without the uneven network, as the measure for the other
  // client. Its state is taken once, while the watching client is read again every 250 ms until
  // late news has come in.
  const fresh = await openClient('ada', 'spring-launch')
  await expect
    .poll(() => stateOf(services, project), { interval: 250 })
    .toEqual(stateOf(fresh.services, fresh.project))
})

it('lets a card alone while it is written here, and knows that it is outdated', async () => {
  const { services, project, card, remotely } = await watchBoard()
  const { activityStore, boardContext, cardStore, pushService, storePushUpdater } = services
  // Both are conditions of follows(), without which isUpToDate answers false.
  Object.assign(boardContext, { isActiveProject: () => true, top: () => ({ complete: true }) })
  const isUpToDate = () => storePushUpdater.isUpToDate(card)
  expect(isUpToDate()).toBe(true)
  const lock = cardStore.lock(card)
  // Copied now, since the same card object takes on the new title once the lock is gone.
  const { title } = card
  await remotely('PUT', `/cards/${card.id}`, { title: 'Renamed elsewhere' })
  await cardStore.loader().loadAllCardsOf(project)
  // There is no change to poll for: the title must stay as it is under the lock, although the news
  // and the full load both bring another.
  await new Promise((resolve) => setTimeout(resolve, 300))
  expect([card.title, isUpToDate()]).toEqual([title, false])
  lock.success()
  await expect.poll(() => card.title).toBe('Renamed elsewhere')
  await expect.poll(isUpToDate).toBe(true)

  const comments = `/cards/${card.id}/comments`
  const { id } = await remotely<CardComment>('POST', comments, { message: 'First words' })
  await expect.poll(() => activityStore.exists(id) && isUpToDate()).toBe(true)
  await remotely('PUT', `${comments}/${id}`, { message: 'Other words' })
  // Seeing false first shows that the edit was noticed. Polling for true alone could succeed
  // before its news is here.
  await expect.poll(isUpToDate).toBe(false)
  await expect.poll(isUpToDate).toBe(true)
  expect(activityStore.get(id)).toHaveProperty('message', 'Other words')

  Object.assign(pushService, { isBroken: true })
  expect(isUpToDate()).toBe(false)
})

it('lets deleted groups go with the states they stood for, and moves the others only once', async () => {
  const { services, project, remotely, theirGroups } = await watchBoard()
  const { cardGroupStore, cardStateStore } = services
  const groups = `/cards/${project.top_level_card.id}/groups`
  const { type_id } = (await theirGroups())[0]
  const made: CardGroup[] = []
  for (const title of ['Kept', 'Archived', 'Deleted', 'Last'])
    made.push(await remotely('POST', groups, { type_id, title, card_state: 'completed' }))
  const [kept, archived, deleted, last] = made
  await expect.poll(() => made.every(({ id }) => cardStateStore.exists(id))).toBe(true)

  await remotely('POST', `${groups}/${archived.id}/archive`)
  for (const { id } of [archived, deleted]) {
    await remotely('DELETE', `${groups}/${id}`)
    await expect.poll(() => cardGroupStore.exists(id)).toBe(false)
  }
  // If Kept is at 5 and the others follow at 6, 7 and 8, archiving moves Last to 7 and deleting
  // the unarchived group moves it to 6. Closing the gap again when the archived group is deleted
  // would put it at 5.
  expect(cardGroupStore.get(last.id).position).toBe(cardGroupStore.get(kept.id).position + 1)
  expect(made.map(({ id }) => cardStateStore.exists(id))).toEqual([true, false, false, true])
})
