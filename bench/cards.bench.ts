/*
 * Times a `CardStore` without page or server: two kinds of move, and a repeated load, each beside
 * a first load of 5,000 cards. The limits are ratios, so they hold on slow and fast machines
 * alike. Each task prepares its cards untimed and returns the function that `times` measures.
 */
import { CardGroupStore } from '@/app/card-groups/cardGroupStore'
import { CardStore } from '@/app/card/store/cardStore'
import { inGroup, makeCard, makeGroup } from '@/app/card/store/fixtures'
import { replaceService } from '@/app/registry'
import type { Card } from '@/services/records'
import { compare, times } from './compare'

const CARDS = 5000
const COLUMNS = 30
const PAGE = 200

/** A workspace with all its cards on one board, and a link among every hundred. */
const makeCards = (): Card[] =>
  Array.from({ length: CARDS }, (_, index) =>
    makeCard(index + 2, {
      groups: [inGroup(1 + (index % COLUMNS), Math.floor(index / COLUMNS))],
      ...(index % 100 === 0 && { is_link: true, link: { id: index + 3 } }),
    }),
  )

const groups = new CardGroupStore()
groups.enableLocalStorage = false
groups.upsertMany(Array.from({ length: COLUMNS }, (_, index) => makeGroup(index + 1)))
replaceService('cardGroupStore', groups)

/** In pages, as the server sends them. */
function load(store: CardStore, cards: Card[]): void {
  for (let start = 0; start < CARDS; start += PAGE) store.takeOver(cards.slice(start, start + PAGE))
}

const store = new CardStore()
load(store, makeCards())

const loading = () => {
  const cards = makeCards()
  return () => load(new CardStore(), cards)
}
const loadingAgain = () => {
  // New objects with ids that `store` already holds, so this load meets known cards.
  const cards = makeCards()
  return () => load(store, cards)
}

let turn = 0
/**
 * Picks another card at each turn: the first is 2 + 1234 = 1236, which lies in group 5 and moves
 * to group 1 + 1 = 2.
 */
const someCard = () => store.get(2 + ((++turn * 1234) % CARDS))
const movingToGroup = () => {
  const card = someCard()
  return () => store.relocate(card, groups.get(1 + (turn % COLUMNS)), 3)
}
// From one end of the workspace to the other, so that every card shifts.
const movingInList = () => {
  const card = store.query().sortBy('position').first()!
  return () => store.reorderCards(card, CARDS + 1, card.position)
}

// A move of 1 ms passes if the load takes at least 4 ms.
compare(`move a card to a group / load ${CARDS} cards`, times(movingToGroup, loading), 1 / 4)
compare(`move a card past all others / load ${CARDS} cards`, times(movingInList, loading), 1 / 2)
compare(`load ${CARDS} cards again / load them`, times(loadingAgain, loading), 3)
