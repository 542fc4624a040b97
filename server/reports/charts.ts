/*
 * Answers chart requests for one workspace or several, and computes the widgets of a dashboard
 * shared by link. Each path gathers projects, counted cards, options and a user into one source,
 * finds the chart in the catalogue and hands it that source. The computing runs inside a wrapper
 * that turns a refusal into an ordinary answer with a reason, so one failing widget leaves the
 * others intact.
 */
import type { Call } from '../call.ts'
import { filterCards } from '../cards/rules/queries.ts'
import { countedCards } from '../cards/rules/tree.ts'
import { db, type StoredProject, type StoredView } from '../db.ts'
import { projectIn } from '../projects/answers.ts'
import { Refusal } from '../refusal.ts'
import { openRoute, route } from '../routes.ts'
import { projectsInScope } from '../search/search.ts'
import { matchingCards } from './cardCharts.ts'
import { catalogue, type Chart } from './catalogue.ts'
import type { Source } from './source.ts'

function chartNamed(name: unknown): Chart {
  const chart = catalogue.find((each) => each.name === name)
  // A single chart request looks the name up outside `answered`, so this stays a real 404; for a
  // widget it happens inside and becomes that widget's error entry.
  if (!chart) throw new Refusal(404, 'There is no such chart')
  return chart
}

/** A chart that cannot be computed is an answer like any other. */
function answered(compute: () => object): object {
  const updated_at = new Date().toISOString().slice(0, 19)
  try {
    return { ...compute(), updated_at }
  } catch (error) {
    if (error instanceof Refusal) return { error: true, reason: error.message, updated_at }
    // Only refusals are answers; any other error fails the whole request.
    throw error
  }
}

function chartData(call: Call<Source['user']>, projects: StoredProject[], isProject: boolean): object {
  const { compute, isSlow } = chartNamed(call.text('name'))
  // Comes before the options and cards are read, so a slow chart asked to refresh costs no
  // computing here.
  if (isSlow && call.flag('refresh')) return { processing: true }
  const options = call.has('options') ? call.object('options') : {}
  const filter = isProject ? null : call.optionalText('filter')
  const { user } = call
  // Counting and filtering happen inside the callback, so that a refusal of the filter is reported
  // like one of the chart.
  return answered(() =>
    compute({ projects, cards: filterCards(countedCards(projects), filter, user), options, user, isProject }),
  )
}

openRoute('chart_types.list_charts', 'GET', () =>
  catalogue.map(({ compute: _, isSlow: __, ...type }) => type),
)

openRoute('reporting.get_project_chart_data', 'POST', (call) => chartData(call, [projectIn(call)], true))

route('reporting.get_chart_data', 'POST', (call) => chartData(call, projectsInScope(call, 'none'), false))

/** Guests cannot search: they get the titles of the cards. */
function cardTitles(source: Source) {
  const cards = matchingCards(source)
  return {
    type: 'table',
    data: cards.map(({ title }) => [title]),
    options: { rowLabels: cards.map(({ ref }) => `#${ref}`) },
  }
}

/** The answers for all widgets of a dashboard that is shared by link. */
export function analyticsOf(view: StoredView): object[] {
  const { widgets = [] } = (view.mode_options ?? {}) as { widgets?: Record<string, unknown>[] }
  const projects = [db.projects.need(view.project_id)]
  const cards = countedCards(projects)
  return widgets.map(({ chart, options, position }) => {
    // The cards are counted once and shared by all widgets, so a chart must not change the array.
    // Whoever asks, the user is null, and charts compute as for a guest.
    const source = { projects, cards, options: { ...(options as object) }, user: null, isProject: false }
    return {
      ...answered(() => (chart === 'cards' ? cardTitles : chartNamed(chart).compute)(source)),
      position,
    }
  })
}
