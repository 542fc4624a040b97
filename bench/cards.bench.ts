import { CardGroupStore } from '@/app/card-groups/cardGroupStore'
import { CardStore } from '@/app/card/store/cardStore'
import { inGroup, makeCard, makeGroup } from '@/app/card/store/fixtures'
import { replaceService } from '@/app/registry'
import type { Card } from '@/services/records'

const CARDS = 5000
const COLUMNS = 30
const MOVES = 100

/** A workspace with all cards on one board, as a board page loads it. */
const makeCards = (): Card[] =>
  Array.from({ length: CARDS }, (_, index) =>
    makeCard(index + 2, {
      groups: [inGroup(100 + (index % COLUMNS), Math.floor(index / COLUMNS))],
      is_link: index % 100 === 0,
      link: index % 100 === 0 ? { id: index + 3 } : null,
    }),
  )

const groupStore = new CardGroupStore()
groupStore.enableLocalStorage = false
groupStore.upsertMany(Array.from({ length: COLUMNS }, (_, index) => makeGroup(100 + index)))
replaceService('cardGroupStore', groupStore)

function time(run: () => void): number {
  const start = performance.now()
  run()
  return performance.now() - start
}

/** The median of many runs, in milliseconds. */
function median(runs: number[]): number {
  return runs.sort((a, b) => a - b)[Math.floor(runs.length / 2)]
}

const store = new CardStore()
const first = median(
  Array.from({ length: 15 }, () => {
    const cards = makeCards()
    store.clear()
    return time(() => store.takeOver(cards))
  }),
)
const again = median(
  Array.from({ length: 15 }, () => {
    const cards = makeCards()
    return time(() => store.takeOver(cards))
  }),
)

const randomCard = () => store.get(2 + Math.floor(Math.random() * CARDS))
const randomGroup = () => groupStore.get(100 + Math.floor(Math.random() * COLUMNS))
const toGroup = median(
  Array.from({ length: MOVES }, () => {
    const [card, group] = [randomCard(), randomGroup()]
    return time(() => store.relocate(card, group, 3))
  }),
)
const inList = median(
  Array.from({ length: MOVES }, () => {
    const card = randomCard()
    return time(() => store.reorderCards(card, 1 + Math.floor(Math.random() * CARDS), card.position))
  }),
)
console.log({ first, again, toGroup, inList })
