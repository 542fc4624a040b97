import 'fake-indexeddb/auto'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, it } from 'vitest'
import '@/app/attributes'
import '@/app/card'
import '@/app/card-groups'
import '@/app/card-models'
import '@/app/cards-views'
import '@/app/org'
import '@/app/project'
import '@/app/common'
import '@/services'
import { replaceService, services } from '@/app/registry'
import type { Card, CardGroup, Id, Project, User } from '@/services/records'
import { TarselPushConnection } from '@/services/push/connection'
import { createServer } from '../../../../server/app'
import { StorePushUpdater } from './storePushUpdater'

/**
 * Filled in by beforeAll; other() needs both url and token, so it cannot be used earlier.
 */
let url = ''
let token = ''
let app: Awaited<ReturnType<typeof createServer>>
let project: Project

/** Somebody else at work, elsewhere. */
async function other<Data>(method: string, path: string, body?: object): Promise<Data> {
  const response = await fetch(`${url}/api/1.0${path}`, {
    method,
    headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
    body: body && JSON.stringify(body),
  })
  // A refusal has to reject: the archive steps below rely on it to record nothing, and the log
  // shows its text.
  if (!response.ok)
    throw new Error(`${method} ${path} ${JSON.stringify(body)}: ${response.status} ${await response.text()}`)
  return (await response.json()) as Data
}

const quiet = (time = 600) => new Promise((resolve) => setTimeout(resolve, time))

beforeAll(async () => {
  app = await createServer({ testControls: true })
  await app.listen({ host: '127.0.0.1', port: 0 })
  // Port 0 lets the system choose a free port, so the address is known only after listen.
  url = `http://127.0.0.1:${(app.server.address() as AddressInfo).port}`
  // Fetched directly, because other() would already send the token.
  token = (
    (await (
      await fetch(`${url}/test/token`, {
        method: 'POST',
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify({ user: process.env.WHO ?? 'ada' }),
      })
    ).json()) as { token: string }
  ).token
  const { tarselServiceFactory } = services
  // Address and token must be set before the first loader runs below.
  tarselServiceFactory.setBaseUrl(url)
  tarselServiceFactory.setDefaultHeader('Authorization', `Bearer ${token}`)
  const me = await other<User>('GET', '/me')
  // Without a screen, these services get replacements with just the members written here.
  replaceService('currentUser', me as never)
  replaceService('router', {})
  replaceService('swalService', { hideProcessingMessage: () => {} })
  replaceService('stylesheetService', { createTheme: (name) => name })
  const nothing = { refreshFilter() {}, refreshFilterAfterCardChange() {} }
  replaceService('boardContext' as never, nothing as never)

  const all = await other<{ orgs: [unknown, Project[]][] }>('GET', '/projects/grouped?with_empty_orgs=true')
  const id = all.orgs
    .flatMap(([, projects]) => projects)
    .find(({ slug }) => slug === (process.env.P ?? 'spring-launch'))!.id
  // The project comes first, as the loads after it take it or its top_level_card as their
  // argument.
  project = await services.projectStore.loader().get.load(id)
  await services.cardGroupTypeStore.loader().loadAllForProject(project)
  await services.cardGroupStore.loader().loadAllAvailableForCard(project.top_level_card)
  await services.cardStore.loader().loadAllCardsOf(project)
  const connection = new TarselPushConnection(url, me.socketio_token)
  const room = await connection.join(project.push_id)
  // Updates run at once here, as there is no screen to wait for. The room is joined before the
  // test makes its first change.
  new StorePushUpdater().listen(room, { project, nextUpdate: (update) => update() })
})
afterAll(() => app.close())

/**
 * The closure keeps the running seed, so one start value gives one row of numbers. From seed 1 the
 * first step yields 1103527590, about 0.514 of the modulus, so a draw below 4 gives 2.
 */
function random(seed: number) {
  return (below: number) => {
    seed = (seed * 1103515245 + 12345) % 2147483648
    return Math.floor((seed / 2147483648) * below)
  }
}

it('agrees', { timeout: 200_000 }, async () => {
  const pick = random(Number(process.env.SEED ?? 1))
  const one = <T>(list: T[]): T => list[pick(list.length)]
  const top = project.top_level_card.id
  const cards = () => other<Card[]>('GET', `/projects/${project.id}/cards?per_page=1000&sort=smart`)
  const groupsOf = () => other<CardGroup[]>('GET', `/cards/${top}/groups`)
  const log: string[] = []
  const archivedCards: Id[] = []
  const archivedGroups: Id[] = []
  for (let i = 0; i < Number(process.env.N ?? 60); i++) {
    // Read anew each round, since earlier rounds may have moved or removed cards. At least one
    // must be left: card.id is read for the log outside the try, so an empty list would end the
    // test.
    const all = (await cards()).filter(({ parent_id, is_link }) => parent_id === top && !is_link)
    const card = one(all)
    const group = one((await groupsOf()).filter(({ validation_rule }) => !validation_rule))
    // These are functions, so an operation draws its own numbers only when it is the chosen one.
    // How far a round advances the random row therefore depends on the operation.
    const ops: Record<string, () => Promise<unknown>> = {
      relocate: () =>
        other('POST', `/cards/${card.id}/relocate`, {
          parent_id: top,
          group_id: [group.id],
          position: pick(4),
        }),
      // Positions among the parent's cards are drawn from 1, those within a group from 0.
      order: () => other('POST', `/cards/${card.id}/relocate`, { position: 1 + pick(20) }),
      add: () => other('POST', `/cards/${card.id}/add-to-group`, { group_id: [group.id], position: pick(3) }),
      leave: () =>
        other('POST', `/cards/${card.id}/remove-from-group`, {
          group_id: card.groups.slice(0, 1).map(({ id }) => id),
        }),
      // A group with a card_state offers its own id as the state to set.
      state: () =>
        other('PUT', `/cards/${card.id}`, {
          state: one(['completed', 'undecided', 'closed', group.card_state ? group.id : 'waiting']),
        }),
      create: () => other('POST', `/cards/${top}/children`, { title: `New ${i}`, group_id: [group.id] }),
      // The id is kept only once the server has agreed, so that restore has something to bring
      // back.
      archive: async () => {
        await other('POST', `/cards/${card.id}/archive`)
        archivedCards.push(card.id)
      },
      // The id leaves the list before the request, so a refused restore is not tried again. With
      // an empty list the round changes nothing.
      restore: async () => archivedCards.length && other('DELETE', `/cards/${archivedCards.pop()}/archive`),
      remove: () => other('DELETE', `/cards/${card.id}`),
      cardsState: () =>
        other('POST', `/cards/${top}/groups/${group.id}/set-cards-state`, {
          state: one(['completed', 'undecided']),
        }),
      archiveGroup: async () => {
        if (pick(2)) return
        await other('POST', `/cards/${top}/groups/${group.id}/archive`, { archive_children: !!pick(2) })
        archivedGroups.push(group.id)
      },
      restoreGroup: async () =>
        archivedGroups.length &&
        other('DELETE', `/cards/${top}/groups/${archivedGroups.pop()}/archive`, { restore_cards: !!pick(2) }),
      // The three ids are drawn independently, so the same card can occur more than once in a
      // batch.
      batch: () =>
        other('POST', `/projects/${project.id}/batch`, {
          operation: one(['archive', 'restore', 'relocate', 'set_state', 'copy', 'add_to_group']),
          params: { state: 'completed', group_id: [group.id] },
          with_archived: true,
          card_ids: [card.id, one(all).id, one(all).id],
        }),
      moveGroup: () => other('POST', `/cards/${top}/groups/${group.id}/relocate`, { position: 1 + pick(4) }),
    }
    const name = one(Object.keys(ops))
    // Logged before it runs, so that an error stands right below its operation.
    log.push(`${name} ${card.id} ${group.id}`)
    try {
      await ops[name]()
    } catch (error) {
      // Random operations may be refused; that is noted and the rounds go on, because only the
      // final agreement counts.
      log.push(String(error).slice(0, 150))
    }
    // Without WAIT the next change follows at once, and news of several changes can overlap.
    if (process.env.WAIT) await quiet(Number(process.env.WAIT))
  }
  // SecondLook compares after 1000 ms of quiet, so this leaves it time to ask the server and take
  // in the answers.
  await quiet(2500)
  // One line of text per card makes a difference easy to read. Groups are sorted, as their order
  // in the list carries no meaning, and links go without counters.
  const seen = (card: Card) =>
    [
      card.id,
      card.parent_id,
      card.position,
      card.state,
      card.finished,
      ...(card.is_link ? [] : [card.nb_children, card.nb_finished_children, card.nb_completed_pct]),
      card.groups
        .map(({ id, position }) => `${id}:${position}`)
        .sort()
        .join(' '),
    ].join(' | ')
  const seenGroup = (group: CardGroup) =>
    [group.id, group.position, group.nb_cards, group.nb_finished_cards, group.progress].join(' | ')
  // Printed ahead of the expectations, so that the history is there when they fail.
  console.log(log.join('\n'))
  const { cardStore, cardGroupStore } = services
  const theirs = await cards()
  // Serves the printout alone. Entries sort as text, so position 10 comes before position 2.
  const lineOf = (list: Card[]) =>
    list
      .filter((c) => c.parent_id === 1)
      .flatMap((c) => c.groups.filter((g) => g.id === 2).map((g) => `${g.position}:${c.id}`))
      .sort()
      .join(' ')
  console.log(
    'server',
    lineOf(theirs),
    '\nclient',
    lineOf(cardStore.scopedByProject(project, false).query().toArray()),
  )
  expect(cardStore.scopedByProject(project, false).query().toArray().map(seen).sort()).toEqual(
    theirs.map(seen).sort(),
  )
  // The store is not narrowed to this board, so unarchived groups loaded from elsewhere would
  // count as a difference.
  expect(cardGroupStore.query({ is_archived: false }).toArray().map(seenGroup).sort()).toEqual(
    (await groupsOf()).map(seenGroup).sort(),
  )
})
