/*
 * Measures the journal and the logs with 5,000 entries spread over a year. A route handler answers
 * the requests for entries, and a script in the page sets up the log type and `show`. Each mode is
 * opened once under a trace, then scrolled; the later openings are timed by turns with the kanban.
 * The traces have to come first, because a first opening happens once in a page.
 */
import { withApplication } from './application.ts'
import { compare } from './compare.ts'
import { firstCards, untilPainted } from './firstCards.ts'
import { workDuring } from './frames.ts'
import { scrolling, untilCalm } from './scrolling.ts'

const COUNT = 5000
/** In milliseconds: from here on people notice. */
const PAUSE = 100
const YEAR = 365 * 86_400
/**
 * In seconds, like `YEAR` and the dates of the entries, while `PAUSE` is in milliseconds.
 */
const end = Math.floor(Date.now() / 1000)
/**
 * Text, because it is pasted into the page's script as a literal.
 */
const range = JSON.stringify({ start: end - YEAR, end })

/**
 * Serves both the log type in the page and the values of each log entry, so their ids agree.
 */
const fields = [
  { id: 9001, name: 'Hours', type: 'time', options: {} },
  { id: 9002, name: 'Cost', type: 'number', options: {} },
]

/** A year of entries by six people, as the server would answer them. */
const year = (project_id: number, kind: (index: number, person: object) => object) =>
  Array.from({ length: COUNT }, (_, index) => ({
    date: end - Math.floor((index * YEAR) / COUNT),
    project_id,
    ...kind(index, { id: 9000 + (index % 6), display_name: `Person ${index % 6}` }),
  }))

const activity = (index: number, actor: object) => ({
  id: 100_000 + index,
  stream_type: 'activity',
  actor,
  verb: 'CREATE',
  message: '{actor} created {object}',
  object: { type: 'Card', id: 100_000 + index, value: `Part ${index}` },
})

/**
 * `year` spreads this object last, so this date replaces the one set there. The oldest entry still
 * lies within `range`: the step is about 6,307 seconds, which leaves more room than the 60 taken
 * off here.
 */
const log = (index: number, user: object) => ({
  // Other moments than those of the journal, whose written dates are remembered.
  date: end - 60 - Math.floor((index * YEAR) / COUNT),
  id: 200_000 + index,
  stream_type: 'log',
  user,
  type_id: 9000,
  card_id: 1000 + index,
  attributes: [
    { ...fields[0], value: '01:30:00' },
    { ...fields[1], value: index % 90 },
  ],
})

/** Runs in the page: offers `show`, which answers the time to the first lines. */
const prepare = `morvane.plugin('bench').run(({ boardContext, projectLogTypeStore, viewStore }) => {
  const used_by = [boardContext.getProject().id]
  projectLogTypeStore.upsert({ id: 9000, name: 'Work', attributes: ${JSON.stringify(fields)}, used_by })
  const saved = { ...boardContext.getActiveView(), group_by: [boardContext.getFirstGroupBy().spec] }
  const views = {
    kanban: [{ id: 9001, mode: 'kanban' }, '.kanban-column .card-tile'],
    journal: [{ id: 9002, mode: 'activities', mode_options: { filters: { dates: ${range} } } }, '.activities > ol:first-of-type .activity-entry'],
    logs: [{ id: 9003, mode: 'logs', mode_options: { logsTypeId: 9000, logsDateRange: ${range} } }, '.days .logs-table'],
  }
  const untilPainted = ${untilPainted}
  window.show = async (mode) => {
    const view = viewStore.upsert({ ...saved, ...views[mode][0] })
    const start = performance.now()
    boardContext.setActiveView(view, true)
    await untilPainted(views[mode][1])
    return performance.now() - start
  }
}) && undefined`

await withApplication(async ({ browser, openAs }) => {
  const page = await openAs('ada', '/p/parts-catalogue')
  await page.route(/\/projects\/\d+\/(activities|log-types\/9000\/logs)/, (route) => {
    // `\w+` stops at the hyphen of "log-types", so `what` is "log" for the logs and "activities"
    // for the journal.
    const [, id, what] = /projects\/(\d+)\/(\w+)/.exec(route.request().url())!
    // Each request gets the whole year, whatever dates it asks for.
    return route.fulfill({ json: year(Number(id), what === 'activities' ? activity : log) })
  })
  await page.getByText('Shelf 30').waitFor({ state: 'attached' })
  await untilCalm(browser, page)
  await page.evaluate(prepare)
  const { show, bestOf } = firstCards<'kanban' | 'journal' | 'logs'>(page)
  const { smooth, wheel } = scrolling(browser, page)

  console.log('a year of 5,000 entries')
  for (const mode of ['journal', 'logs'] as const) {
    // `show` answers a time, which is dropped here: the trace gives the figure.
    const { longest } = await workDuring(browser, page, async () => void (await show(mode)))
    compare(`${mode}: the longest task of the first opening`, [longest, PAUSE], 1)
    await untilCalm(browser, page)
    await page.mouse.move(900, 400)
    await smooth(`${mode}: scrolling`, () => wheel(0, 60))
  }

  // The kanban stands between the two, so that each is opened from the same place. Its own time is
  // printed but has no limit.
  const best = await bestOf(4, ['kanban', 'journal', 'kanban', 'logs'])
  console.log(`the first lines of a later opening; a kanban of 5,000 takes ${best.kanban.toFixed(1)} ms`)
  compare('journal', [best.journal, PAUSE], 1)
  compare('logs', [best.logs, PAUSE], 1)
})
