import { Store } from '@/store'
import { compare, times } from './compare'

interface Card {
  id: number
  title: string
  project_id: number
  parent_id: number
  is_archived: boolean
  is_link: boolean
  position: number
  groups: { id: number; position: number }[]
}

const COUNT = 10_000
const INDEXED = ['is_archived', 'parent_id', 'project_id', 'is_link'] as const

class CardStore extends Store<Card> {
  override typeName = 'card'
  override enableLocalStorage = false
  override indexProperties = INDEXED
}

const makeCards = (count: number): Card[] =>
  Array.from({ length: count }, (_, id) => ({
    id,
    title: `Card ${id}`,
    project_id: id % 5,
    parent_id: id % 200,
    is_archived: id % 10 === 0,
    is_link: id % 50 === 0,
    position: id,
    groups: [{ id: id % 30, position: id }],
  }))

function fillStore(cards: Card[]): CardStore {
  const store = new CardStore()
  store.upsertMany(cards)
  return store
}

/** What a store does at the least, by hand: a map of ids, and one for each index. */
function fillMaps(cards: Card[]) {
  const ids = new Map<number, Card>()
  const indexes = INDEXED.map((property) => ({ property, lists: new Map<unknown, Set<Card>>() }))
  for (const card of cards) {
    ids.set(card.id, card)
    for (const { property, lists } of indexes) {
      const list = lists.get(card[property])
      if (list) list.add(card)
      else lists.set(card[property], new Set([card]))
    }
  }
  return { ids, indexes }
}

function removeFromMaps({ ids, indexes }: ReturnType<typeof fillMaps>, id: number): void {
  const card = ids.get(id)!
  ids.delete(id)
  for (const { property, lists } of indexes) lists.get(card[property])?.delete(card)
}

/** Both tasks are made with cards of their own, outside the measured time. */
function compareWithCards(
  { what, limit, count = COUNT }: { what: string; limit: number; count?: number },
  ...tasks: ((cards: Card[]) => () => unknown)[]
): void {
  compare(what, times(...tasks.map((task) => () => task(makeCards(count)))), limit)
}

const everySecond = Array.from({ length: COUNT / 2 }, (_, i) => 2 * i)

compareWithCards(
  { what: 'fill a store / fill plain maps', limit: 3 },
  (cards) => () => fillStore(cards),
  (cards) => () => fillMaps(cards),
)
compareWithCards(
  { what: '100 queries of an indexed property / array filters', limit: 1 / 20 },
  (cards) => {
    const store = fillStore(cards)
    return () => {
      for (let id = 0; id < 100; id++) store.query({ parent_id: id })
    }
  },
  (cards) => () => {
    for (let id = 0; id < 100; id++) cards.filter((card) => card.parent_id === id)
  },
)

// Plain maps take the same time for each record, however many there are. A store that searched or renumbered its
// records at each step would take a hundred times as long here.
compareWithCards(
  { what: 'fill both with twice as many', limit: 4, count: 2 * COUNT },
  (cards) => () => fillStore(cards),
  (cards) => () => fillMaps(cards),
)
compareWithCards(
  { what: 'remove half of the records one by one / from maps', limit: 10 },
  (cards) => {
    const store = fillStore(cards)
    return () => everySecond.forEach((id) => store.removeById(id))
  },
  (cards) => {
    const maps = fillMaps(cards)
    return () => everySecond.forEach((id) => removeFromMaps(maps, id))
  },
)
