import 'bootstrap-icons/font/bootstrap-icons.css'
import 'font-awesome/css/font-awesome.css'
import '@/styles/tokens.css'
import '@/styles/base.css'
import { createApp, h, nextTick } from 'vue'
import CardTile from '@/app/card-view/tile/CardTile.vue'
import { services } from '@/app/registry'
import { boardCards, fillStores, people, standInForBoard } from '@/gallery/examples/cards'

const CARDS = Number(new URLSearchParams(location.search).get('n') ?? 5000)
const COLUMNS = 30

for (const person of people)
  person.avatar = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7'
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

/** From the first line of work until the page has been painted. */
async function timed(show: () => void): Promise<number> {
  await new Promise((resolve) => setTimeout(resolve, 50))
  const start = performance.now()
  show()
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
  return performance.now() - start
}

async function showTiles(): Promise<[time: number, html: string]> {
  const app = createApp(Board)
  const time = await timed(() => app.mount(page))
  const html = page.innerHTML.replaceAll(/<!--.*?-->/g, '')
  app.unmount()
  return [time, html]
}

async function showHtml(html: string): Promise<number> {
  const time = await timed(() => (page.innerHTML = html))
  page.innerHTML = ''
  return time
}

async function compareAppearance(runs: number): Promise<number[]> {
  const best = [Infinity, Infinity]
  for (let run = 0; run < runs; run++) {
    const [tiles, html] = await showTiles()
    best[0] = Math.min(best[0], tiles)
    best[1] = Math.min(best[1], await showHtml(html))
  }
  return best
}

Object.assign(window, { compareAppearance, showTiles, showHtml, nextTick })
async function phases(runs: number) {
  const best: Record<string, number> = {}
  const note = (name: string, time: number) =>
    (best[name] = Math.min(best[name] ?? Infinity, Math.round(time)))
  for (let run = 0; run < runs; run++) {
    const app = createApp(Board)
    let html = ''
    for (const [kind, show] of [
      ['vue', () => app.mount(page)],
      ['html', () => (page.innerHTML = html)],
    ] as const) {
      await new Promise((resolve) => setTimeout(resolve, 50))
      const start = performance.now()
      show()
      const a = performance.now()
      void page.offsetHeight
      const b = performance.now()
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
      const c = performance.now()
      note(kind + ' script', a - start)
      note(kind + ' layout', b - a)
      note(kind + ' paint', c - b)
      note(kind, c - start)
      if (kind === 'vue') {
        note('elements', page.querySelectorAll('*').length)
        html = page.innerHTML.replaceAll(/<!--.*?-->/g, '')
        app.unmount()
      } else page.innerHTML = ''
    }
  }
  return best
}
Object.assign(window, { phases })
async function mountOnly(runs: number) {
  for (let run = 0; run < runs; run++) {
    const app = createApp(Board)
    app.mount(page)
    page.remove()
    app.unmount()
    page.innerHTML = ''
    document.body.append(page)
    await new Promise((r) => setTimeout(r, 30))
  }
}
Object.assign(window, { mountOnly })
let app1: any,
  html1 = ''
const settle = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
Object.assign(window, {
  step: {
    mount() {
      app1 = createApp(Board)
      app1.mount(page)
    },
    async layout() {
      void page.offsetHeight
      await settle()
    },
    async unmount() {
      html1 = page.innerHTML.replaceAll(/<!--.*?-->/g, '')
      app1.unmount()
      await settle()
    },
    html() {
      page.innerHTML = html1
    },
    async clear() {
      page.innerHTML = ''
      await settle()
    },
  },
})
