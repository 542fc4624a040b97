/*
 * Runs the card loader against server actions made up here and checks what it returns, what it
 * asks for and what the stores hold afterwards. A test puts its actions in place of a service,
 * calls the loader, then compares ids and recorded parameters. The stores are shared by all tests,
 * so each test starts by emptying them and putting back one workspace and its top-level card, both
 * with id 1.
 */
import 'fake-indexeddb/auto'
import { beforeEach, expect, it } from 'vitest'
import '@/app/card'
import '@/app/card-groups'
import '@/app/card-models'
import '@/app/common'
import '@/app/org'
import '@/app/project'
import { replaceService, services } from '@/app/registry'
import { toQuery, type Values } from '@/services/encoding'
import type { Card } from '@/services/records'
import type { LoadAction, LoadFailure } from '@/store'
import { makeCard, makeProject } from './fixtures'

const { cardModelStore, cardStore, projectStore } = services

interface Answer {
  data: unknown
  next?: string
}

/** An action of the server whose answers are made here. */
function action(answer: (params: Record<string, unknown>) => Answer) {
  // Parameters are noted before the answer is made, so a refused request counts as asked too.
  const asked: Record<string, unknown>[] = []
  const made: LoadAction<Record<string, unknown>> = {
    __name__: String(Math.random()),
    prepare: (params) => ({
      get(success, failure) {
        asked.push(params)
        try {
          const { data, next = null } = answer(params)
          // Whatever header is asked for, the answer gives `next`; null means that no page
          // follows.
          success(data, { data, headers: () => next })
        } catch (error) {
          failure(error as LoadFailure)
        }
      },
    }),
  }
  return Object.assign(made, { asked })
}

const refused = Object.assign(new Error('Refused'), { status: 500, data: {} })

const offer = (name: keyof typeof services, actions: object) => replaceService(name, actions)

beforeEach(() => {
  for (const store of [cardStore, cardModelStore, projectStore]) store.clear()
  replaceService('currentUser', {})
  replaceService('stylesheetService', { createTheme: (name) => name })
  projectStore.upsert(makeProject(1))
  cardStore.upsert(makeCard(1, { parent_id: null }))
})

it('follows the pages, then forgets what the server no longer lists', async () => {
  const board = cardStore.get(1)
  cardStore.upsertMany([
    makeCard(10),
    makeCard(11),
    makeCard(12, { is_archived: true }),
    makeCard(13, { parent_id: 10 }),
  ])
  const typed = cardStore.createTemporaryCard(board, 'Typed')
  const sent = cardStore.createTemporaryCard(board, 'Sent')
  // Card 11 is in neither page, which makes it the one that has to go.
  const pages: Record<string, Answer> = {
    '1': { data: [makeCard(20)], next: '2' },
    '2': { data: [makeCard(10)] },
  }
  const list_children = action(({ page }) => {
    // Saved while the list was on its way.
    if (page === '2') {
      // Card 30 was not held when loading began, so its absence from the pages doesn't remove it.
      cardStore.insert(makeCard(30))
      // A board that opens takes up the saved copies.
      cardStore.removeById(10)
      cardStore.insert(makeCard(10))
      // The card was still temporary when the loader noted what it held, so 31 stays although no
      // page lists it.
      cardStore.confirmTemporaryCard(sent, makeCard(31))
    }
    return pages[String(page)]
  })
  offer('cardsService', { list_children })
  const cards = await cardStore.loader().loadChildrenOf(board)
  expect(cards.map(({ id }) => id)).toEqual([20, 10])
  // The first page is the loader's own number 1; later ones are passed on as the header gave them,
  // here a string.
  expect(list_children.asked.map(({ page }) => page)).toEqual([1, '2'])
  // Cards 12 (archived) and 13 (child of 10) lie outside the list being loaded. Card 10 comes last
  // because it was removed and inserted again, while 31 keeps the place of the temporary card.
  expect(cardStore.query().pluck('id')).toEqual([1, 12, 13, typed.id, 31, 20, 30, 10])
})

it('keeps everything when a page fails, and says so', async () => {
  cardStore.upsert(makeCard(10))
  const list_cards = action(({ page }) => {
    if (page !== 1) throw refused
    return { data: [makeCard(20)], next: '2' }
  })
  offer('projectsService', { list_cards })
  await expect(cardStore.loader().loadAllCardsOf({ id: 1 })).rejects.toBe(refused)
  // Removal waits for the last page: 20 from the first page is already stored, and 10 stays though
  // it wasn't listed.
  expect(cardStore.query().pluck('id')).toEqual([1, 10, 20])
})

it('brings along what a card needs, once, and does without what cannot be had', async () => {
  // Workspace 3 and type 8 occur only in this link, so they are asked for only if the loader looks
  // through mirrors.
  const mirrored = { id: 50, project_id: 3, model_id: 8 } satisfies Partial<Card>
  const cards = [
    makeCard(20, { project_id: 2, model_id: 7 }),
    makeCard(21, { project_id: 2, model_id: 7 }),
    makeCard(22, { is_link: true, link_has_own_attributes: false, broken_link: false, link: mirrored }),
  ]
  const get_project = action(({ project_id }) => {
    if (project_id === 3) throw refused
    // A workspace in the making brings little along.
    return { data: makeProject(Number(project_id), { status: 'copying' }) }
  })
  const get_model = action(({ model_id }) => ({ data: { id: model_id, name: 'Type', used_by: [] } }))
  offer('projectsService', { get_project })
  offer('card_modelsService', { get_model })
  offer('searchService', { search: action(() => ({ data: cards })) })
  await cardStore.loader().search('')
  // Cards 20 and 21 share one request for workspace 2. The refusal for 3 is swallowed, and type 8
  // is still asked for.
  expect(get_project.asked.map(({ project_id }) => project_id)).toEqual([2, 3])
  expect(get_model.asked.map(({ model_id }) => model_id)).toEqual([7, 8])
  expect(cardModelStore.exists('project2')).toBe(true)
  expect(cardStore.query().pluck('id')).toEqual(expect.arrayContaining([20, 21, 22]))
  // The linked card only tells what is needed; it isn't stored as a card itself.
  expect(cardStore.exists(50)).toBe(false)
})

it('takes the contexts that a card brings for a listed workspace, also when a mirror leads there', async () => {
  const project = { ...makeProject(1), group_types: [{ id: 4, name: 'Stage' }] } as never
  // This link names the same workspace without bringing its data. Coming second, it must not
  // displace card 20 as the source of the contexts.
  const link = { id: 50, project_id: 1 }
  const cards = [
    makeCard(20, { project }),
    makeCard(21, { is_link: true, link_has_own_attributes: false, broken_link: false, link }),
  ]
  offer('searchService', { search: action(() => ({ data: cards })) })
  await cardStore.loader().search('')
  expect(services.cardGroupTypeStore.exists(4)).toBe(true)
})

it('asks for thousands of cards in addresses that a server takes', async () => {
  // At 300 ids per request this makes seven requests, the last with 200. In one address the digits
  // alone would take 20,000 characters.
  const ids = Array.from({ length: 2000 }, (_, index) => 1_000_000_000 + index)
  const list_cards = action(({ card_ids }) => ({ data: (card_ids as number[]).map((id) => makeCard(id)) }))
  offer('projectsService', { list_cards })
  const loaded = await cardStore.loader().loadSomeCardsOfProject({ id: 1 }, ids)
  expect(loaded.map(({ id }) => id)).toEqual(ids)
  for (const params of list_cards.asked) expect(toQuery(params as Values).length).toBeLessThan(8000)
})
