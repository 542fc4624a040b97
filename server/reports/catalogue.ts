/*
 * Lists the charts on offer, pairing what a client needs to present each one with the function
 * that computes it. The options named here are the keys under which that function finds its input,
 * so a name changed on one side must be changed on the other. Shared option lists are kept above
 * the catalogue and reused by the entries.
 */
import type { ChartType, OptionSpec } from '../../src/services/records.ts'
import { assignees, cards, groups, progress, query, states, workload } from './cardCharts.ts'
import { cumulativeFlow, cycleTimes } from './historyCharts.ts'
import { logsByUser, logsCount, logsDaily, logsSum } from './logCharts.ts'
import type { Source } from './source.ts'

/**
 * Extends the description of a chart with what the server needs to answer for it.
 */
export interface Chart extends ChartType {
  compute: (source: Source) => object
  /** Reads the journal: the first answer only says that work has begun. */
  isSlow?: boolean
}

/**
 * The name must be the key that the computing function reads: `query` for the query chart,
 * `value_query` and `total_query` for the progress bar.
 */
const formula = (name: string, title: string): OptionSpec => ({ name, title, widget: 'vql', required: true })
const context = [{ name: 'group_type_id', title: 'Context', widget: 'group_type', required: true }]
/**
 * Spread into each chart of logs, so they are offered for logs and ask for the same category.
 */
const ofLogs = {
  available_for: 'logs',
  options: [{ name: 'log_type_id', title: 'Log category', widget: 'log_type', required: true }],
}
/**
 * Pairs of value and title, such as ["table", "Table"]. The lower-case values are what `query`
 * compares with: bar, pie and line are drawn, and anything else, "table" included, gives a table.
 */
const looks = ['Table', 'Bar', 'Pie', 'Line'].map((label) => [label.toLowerCase(), label])

/**
 * The `name` is how a request picks its chart, as in `/charts/query`. An entry marked `isSlow` may
 * answer before its figures are ready, so its callers must be prepared for an answer without data.
 */
export const catalogue: Chart[] = [
  {
    name: 'query',
    title: 'Query',
    description: 'The result of a formula over all cards and sub-cards, as a whole or group by group.',
    options: [
      formula('query', 'Formula'),
      { name: 'group_by', title: 'Group by', widget: 'group_by' },
      { name: 'viz', title: 'Show as', widget: 'list', widget_options: { items: looks } },
    ],
    compute: query,
  },
  {
    name: 'progressbar_query',
    title: 'Progress bar',
    description: 'One formula as a share of another.',
    options: [formula('value_query', 'Value'), formula('total_query', 'Total')],
    compute: progress,
  },
  {
    name: 'cards',
    title: 'Cards',
    description: 'The cards that match a filter.',
    options: [{ name: 'filter', title: 'Custom filter', widget: 'vql' }],
    compute: cards,
  },
  {
    name: 'groups',
    title: 'Groups',
    description: 'How many cards each group holds, sub-cards included.',
    options: context,
    compute: groups,
  },
  {
    name: 'workload',
    title: 'Workload',
    description: 'The open cards of each person, and how many of them are overdue.',
    options: [],
    compute: workload,
  },
  {
    name: 'assignees_breakdown',
    title: 'Assignees breakdown',
    description: 'How the open cards are shared among people.',
    options: [],
    compute: assignees,
  },
  {
    name: 'cumulative_flow_diagram',
    title: 'Cumulative Flow Diagram',
    description: 'How many cards each group held on each of the last 30 days, sub-cards included.',
    category: 'Over time',
    options: context,
    compute: cumulativeFlow,
    isSlow: true,
  },
  {
    name: 'cycle_times',
    title: 'Time between groups',
    description: 'How long a card stays in each group, on average.',
    category: 'Over time',
    options: context,
    compute: cycleTimes,
    isSlow: true,
  },
  {
    name: 'states',
    title: 'States',
    description: 'How many cards are in each state.',
    hidden: true,
    options: [],
    compute: states,
  },
  {
    name: 'logs_number_sum',
    title: 'Total',
    description: 'All that was logged, added up.',
    ...ofLogs,
    compute: logsSum,
  },
  {
    name: 'logs_number_daily',
    title: 'Daily totals',
    description: 'What was logged on each of the last 14 days.',
    ...ofLogs,
    compute: logsDaily,
  },
  {
    name: 'logs_number_sum_by_user',
    title: 'Amount logged per user',
    description: 'What each person has logged.',
    ...ofLogs,
    compute: logsByUser,
  },
  {
    name: 'logs_count',
    title: 'Logs per day',
    description: 'How often something was logged on each of the last 14 days.',
    ...ofLogs,
    compute: logsCount,
  },
]
