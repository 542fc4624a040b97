/*
 * Creates a project with two cards through the site's API, one with 60 fields and one with 6, and
 * compares how long they take to open. The token comes first, since the later requests need it,
 * and both cards exist before the page is opened. The two are then opened by turns, and the best
 * time of each counts.
 */
import type { Page } from 'playwright'
import { withApplication } from './application.ts'
import { compare } from './compare.ts'

/** Types in common use, each with a value. */
const kinds = [
  ['text', 'Second floor'],
  ['number', 12],
  ['date', { start: null, end: '2030-03-07' }],
  ['bool', true],
  ['size', 'M'],
  ['content', 'Some **words**'],
] as const

/** Milliseconds from the click on a tile until the widgets have been painted: all, or all down to the window's edge. */
const open = (page: Page, title: string, count: number) =>
  page.evaluate<number>(`(async () => {
    const frame = () => new Promise(requestAnimationFrame)
    const tile = [...document.querySelectorAll('.card-tile .title')].find((one) => one.innerText === '${title}')
    await frame()
    const start = performance.now()
    tile.click()
    for (;;) {
      await frame()
      await new Promise((resolve) => setTimeout(resolve))
      const time = performance.now() - start
      const widgets = [...document.querySelectorAll('.attribute-widget > :not(.field-head)')]
      if (widgets.length >= ${count} || widgets.at(-1)?.getBoundingClientRect().top > innerHeight) return time
    }
  })()`)

await withApplication(async ({ url, openAs }) => {
  const headers: Record<string, string> = { 'Content-Type': 'application/json' }
  async function post<Answer>(path: string, data: object): Promise<Answer> {
    const answer = await fetch(new URL(path, url), { method: 'POST', headers, body: JSON.stringify(data) })
    // A failed request ends the benchmark here, with the server's own words, instead of leaving a
    // card with missing fields to be measured.
    if (!answer.ok) throw new Error(`${path}: ${await answer.text()}`)
    return (await answer.json()) as Answer
  }
  // `post` reads `headers` at each call: this request goes out without a token, those after it
  // carry one.
  headers.Authorization = `Bearer ${(await post<{ token: string }>('/test/token', { user: 'ada' })).token}`

  const counts = [60, 6]
  const project = await post<{ id: number; slug: string; top_level_card_id: number }>('/api/1.0/projects', {
    title: 'Many fields',
  })
  for (const count of counts) {
    const title = `${count} fields`
    const fields = Array.from({ length: count }, (_, index) => {
      // The six kinds take turns, so the large card has ten of each and the small one has one;
      // field 8 is a date, as 8 % 6 = 2.
      const [type, value] = kinds[index % kinds.length]
      return { name: `Field ${index} of ${count}`, type, value }
    })
    const model = await post<{ id: number }>('/api/1.0/models', { name: title, project_id: project.id })
    await post(`/api/1.0/models/${model.id}/attributes`, { attributes: fields })
    // The card's values are keyed by the names given to the model's attributes above.
    const attributes = Object.fromEntries(fields.map(({ name, value }) => [name, value]))
    await post(`/api/1.0/cards/${project.top_level_card_id}/children`, {
      title,
      model_id: model.id,
      attributes,
    })
  }

  const page = await openAs('ada', `/p/${project.slug}`)
  await page.getByText('60 fields').first().waitFor()
  const best = [Infinity, Infinity]
  for (let run = 0; run < 10; run++) {
    for (const [index, count] of counts.entries()) {
      best[index] = Math.min(best[index], await open(page, `${count} fields`, count))
      await page.keyboard.press('Escape')
      // `open` counts the widgets in the whole document, so those of a card still closing would
      // count for the next one.
      await page.locator('.card-view').waitFor({ state: 'detached' })
    }
  }
  compare('opening a card with 60 fields, and one with 6', best, 2)
})
