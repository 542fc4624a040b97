/**
 * Describes the widgets of two dashboards as plain data: a kind of chart, its options and a cell.
 * Cells count columns and rows from the top left, and the rows here are 12 columns wide, so a
 * changed width has to be made up for by its neighbours.
 */
type Cell = [x: number, y: number, width: number, height: number]

/**
 * Draws a new id on every call, so two dashboards built from the same list never share one.
 */
const widget = (title: string, chart: string, [x, y, width, height]: Cell, options: object = {}) => ({
  id: crypto.randomUUID(),
  title,
  chart,
  options,
  position: { x, y, width, height },
})

/**
 * Puts the filter into a query: 'state!=done' becomes 'query(state!=done, count())'.
 */
const count = (title: string, filter: string, cell: Cell) =>
  widget(title, 'query', cell, { query: `query(${filter}, count())` })

const overdue = '{$date}<today() state!=done'
const doneShare = { value_query: 'query(state=done, count())', total_query: 'count()' }

export const launchWidgets = (ids: { status: unknown; hours: unknown }) => [
  count('Open cards', 'state!=done', [0, 0, 3, 2]),
  count('Overdue', overdue, [3, 0, 3, 2]),
  widget('Planned cost', 'query', [6, 0, 3, 2], { query: 'sum({Cost})' }),
  widget('Done so far', 'progressbar_query', [9, 0, 3, 2], doneShare),
  widget('The last 30 days', 'cumulative_flow_diagram', [0, 2, 7, 4], { group_type_id: ids.status }),
  widget('Cards by state', 'states', [7, 2, 5, 4]),
  widget('Who has how much to do', 'workload', [0, 6, 7, 4]),
  widget('Late or in review', 'cards', [7, 6, 5, 4], {
    filter: 'state!=done archived=no ({$date}<today() or #{Status}:{In review})',
    mode: 'list',
  }),
  widget('Time in each column', 'cycle_times', [0, 10, 7, 4], { group_type_id: ids.status }),
  widget('Hours logged', 'logs_number_sum_by_user', [7, 10, 5, 4], { log_type_id: ids.hours }),
]

/**
 * Limits every widget to the given workspaces. The ids follow the word in one flat list: 3 and 5
 * give [['projects', 3, 5]].
 */
export const companyWidgets = (projectIds: number[]) =>
  [
    count('Open cards', 'state!=done', [0, 0, 3, 2]),
    count('Overdue', overdue, [3, 0, 3, 2]),
    widget('Done so far', 'progressbar_query', [6, 0, 6, 2], doneShare),
    widget('Who has how much to do', 'workload', [0, 2, 7, 4]),
    widget('Cards by state', 'query', [0, 6, 7, 4], { query: 'count()', group_by: 'state', viz: 'bar' }),
    widget('Your tasks', 'cards', [7, 2, 5, 8], {
      filter: '@me state!=done',
      mode: 'list',
      group_by: [{ type: 'projects' }],
    }),
  ].map((each) => ({ ...each, filter_scopes: [['projects', ...projectIds]] }))
