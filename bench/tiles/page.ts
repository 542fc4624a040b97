import 'bootstrap-icons/font/bootstrap-icons.css'
import 'font-awesome/css/font-awesome.css'
import '@/styles/tokens.css'
import '@/styles/base.css'
import { createApp, h, nextTick } from 'vue'
import CardTile from '@/app/card-view/tile/CardTile.vue'
import { services } from '@/app/registry'
import { boardCards, fillStores, standInForBoard } from '@/gallery/examples/cards'

const CARDS = 5000
const COLUMNS = 30
const RUNS = 8

declare global {
  interface Window {
    /** The shortest times for all tiles, for the same as plain HTML, and for one changed card, in milliseconds. */
    measure: () => Promise<{ tiles: number; html: number; change: number }>
  }
}

standInForBoard(() => {})
fillStores()
const cards = services.cardStore.upsertMany(boardCards(CARDS))
const page = document.querySelector('main')!
page.style.cssText = `display: flex; gap: 12px; width: ${COLUMNS * 280}px`

const columns = Array.from({ length: COLUMNS }, (_, column) => cards.filter((_, i) => i % COLUMNS === column))
const Board = () =>
  columns.map((column) =>
    h(
      'section',
      { style: 'width: 268px' },
      column.map((card) => h(CardTile, { key: card.id, card, editable: true })),
    ),
  )

const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))

async function timed(work: () => unknown, done: () => Promise<unknown>): Promise<number> {
  await painted()
  const start = performance.now()
  work()
  await done()
  return performance.now() - start
}

async function measureOnce() {
  const app = createApp(Board)
  const tiles = await timed(() => app.mount(page), painted)
  const card = cards[CARDS / 2]
  const change = await timed(() => services.cardStore.update(card, { title: `${card.title}!` }), nextTick)
  const markup = page.innerHTML.replaceAll(/<!--.*?-->/g, '')
  app.unmount()
  const html = await timed(() => (page.innerHTML = markup), painted)
  page.innerHTML = ''
  return { tiles, html, change }
}

window.measure = async () => {
  const best = await measureOnce()
  for (let run = 1; run < RUNS; run++) {
    const times = await measureOnce()
    for (const name of ['tiles', 'html', 'change'] as const) best[name] = Math.min(best[name], times[name])
  }
  return best
}
