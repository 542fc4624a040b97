/*
 * Fills the stores with 5,000 cards and offers `steps`, with which the benchmark mounts them as
 * tiles, changes one, clears the page and shows the saved markup again. The steps share `app` and
 * `markup`, so they depend on the order in which they are called.
 */
import 'bootstrap-icons/font/bootstrap-icons.css'
import 'font-awesome/css/font-awesome.css'
import '@/styles/tokens.css'
import '@/styles/base.css'
import { createApp, h, nextTick, type App } from 'vue'
import CardTile from '@/app/card-view/tile/CardTile.vue'
import { services } from '@/app/registry'
import { boardCards, fillStores, people, standInForBoard } from '@/gallery/examples/cards'

const CARDS = 5000
const COLUMNS = 30

standInForBoard(() => {})
fillStores()
// Servers send addresses of pictures, not the pictures themselves.
for (const person of people) person.avatar = '/person.svg'
const cards = services.cardStore.upsertMany(boardCards(CARDS))
const page = document.querySelector('main')!
page.style.cssText = `display: flex; gap: 12px; width: ${COLUMNS * 280}px`

/**
 * Deals the cards out in turn: column 0 gets cards 0, 30, 60 and so on. The first 20 columns hold
 * 167 cards, the others 166.
 */
const columns = Array.from({ length: COLUMNS }, (_, column) => cards.filter((_, i) => i % COLUMNS === column))
const Board = () =>
  columns.map((column) =>
    h(
      'section',
      { style: 'width: 268px' },
      column.map((card) => h(CardTile, { key: card.id, card, editable: true })),
    ),
  )

/**
 * A frame callback runs before its frame is painted, and the timeout set in it fires later, so
 * layout is part of the step.
 */
const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
let app: App | undefined
let markup = ''

const steps = {
  async showTiles() {
    app = createApp(Board)
    app.mount(page)
    await painted()
  },
  async changeCard() {
    const card = cards[CARDS / 2]
    services.cardStore.update(card, { title: `${card.title}!` })
    await nextTick()
    await painted()
  },
  /** The same tiles as they stand in the page, without what Vue adds for itself. */
  async showHtml() {
    page.innerHTML = markup
    await painted()
  },
  async clear() {
    // Only mounted tiles are saved, so clearing the plain HTML keeps the markup.
    if (app) markup = page.innerHTML.replaceAll(/<!--.*?-->/g, '')
    app?.unmount()
    app = undefined
    page.innerHTML = ''
    await painted()
  },
}

export type Steps = typeof steps
Object.assign(window, { steps })
