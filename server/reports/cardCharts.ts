/*
 * Computes the charts that look at cards as they are now. Each takes a `Source`, which brings the
 * cards, the options and the user, and returns a plain object for the client to draw. Charts by
 * group first split the cards into parts, then turn each part into one label and one value, so
 * labels, data and colors must stay in the same order.
 */
import { compute, filterCards } from '../cards/rules/queries.ts'
import type { StoredCard } from '../db.ts'
import { colors, drawn, lyingScales, rounded, type Series } from './answers.ts'
import { byFields, byGroups, byState, groupsOf, type Part, readGrouping, split } from './groupings.ts'
import { type Source, textOption } from './source.ts'

const resultOf = (source: Source, option: string, cards = source.cards) =>
  rounded(compute(textOption(source, option), { cards }, source.user))

/** Every bar and slice bears its name and its value. */
const drawnByPart = (type: string, parts: Part[], series: Series) =>
  drawn(
    type,
    parts.map(({ label }) => label),
    [{ ...series, backgroundColor: parts.map(({ color }) => color) }],
    {
      plugins: { datalabels: { display: 'auto' } },
      ...(type === 'bar' && { scales: { xAxes: [{ ticks: { autoSkip: false } }] } }),
      ...(type === 'horizontalBar' && { scales: lyingScales() }),
    },
  )

export function query(source: Source) {
  const [formula, groupBy, viz] = ['query', 'group_by', 'viz'].map((name) => textOption(source, name))
  // Also where there is no group to compute it for, a formula that makes no sense is said to be so.
  const whole = resultOf(source, 'query')
  if (!groupBy) {
    // Finds the filter behind a plain count, so that `query(title="A", count())` also yields
    // `title="A"`. The pattern is greedy: for `query(a, count()) + query(b, count())` it captures
    // `a, count()) + query(b`, which is no filter. The test for an inner "query(" drops such
    // captures.
    const filter = /^query\((.+),\s*count\(\)\)$/.exec(formula.trim())?.[1]
    return { type: 'value', data: whole, ...(filter && !filter.includes('query(') && { filter }) }
  }
  const parts = split(source.cards, readGrouping(source, groupBy), 'None')
  const data = parts.map(({ cards }) => resultOf(source, 'query', cards))
  if (['bar', 'pie', 'line'].includes(viz))
    return drawnByPart(viz, parts, { label: formula === 'count()' ? 'Cards' : formula, data })
  const rowLabels = parts.map(({ label }) => label)
  // Each row has a single cell, so the values 4 and 7 become [[4], [7]].
  return { type: 'table', data: data.map((value) => [value]), options: { rowLabels } }
}

/**
 * A formula without a result counts as 0 here, so the bar gets a number for both ends.
 */
export const progress = (source: Source) => ({
  type: 'progress',
  data: { value: resultOf(source, 'value_query') ?? 0, total: resultOf(source, 'total_query') ?? 0 },
})

export const matchingCards = (source: Source): StoredCard[] =>
  filterCards(source.cards, textOption(source, 'filter'), source.user)

/** Clients search for the cards themselves. Here the filter is only tried. */
export function cards(source: Source) {
  // The list is empty because only the filter matters here; the matches are thrown away.
  matchingCards({ ...source, cards: [] })
  return { type: 'cards' }
}

const counted = (type: string, parts: Part[]) =>
  drawnByPart(type, parts, { label: 'Cards', data: parts.map(({ cards }) => cards.length) })

const byAssignee = (source: Source) => byFields(source, ({ type }) => type === 'members')
const open = ({ cards }: Source) => cards.filter(({ finished }) => !finished)

export const assignees = (source: Source) =>
  counted('doughnut', split(open(source), byAssignee(source), 'Nobody'))

export const states = (source: Source) => counted('doughnut', split(source.cards, byState))

export const groups = (source: Source) =>
  counted('horizontalBar', split(source.cards, byGroups(groupsOf(source, source.options.group_type_id))))

export function workload(source: Source) {
  const parts = split(open(source), byAssignee(source))
  const late = parts.map(({ cards }) => filterCards(cards, '{$date}<today()', source.user).length)
  // The two bars are stacked and must add up to the open cards of a person: with 5 open and 2
  // late, they are 3 and 2.
  const datasets = [
    { label: 'On time', data: parts.map(({ cards }, index) => cards.length - late[index]) },
    { label: 'Overdue', data: late, backgroundColor: colors.red },
  ]
  const scales = {
    xAxes: [{ stacked: true, ticks: { precision: 0 } }],
    yAxes: [{ stacked: true, ticks: { autoSkip: false } }],
  }
  return drawn(
    'horizontalBar',
    parts.map(({ label }) => label),
    datasets,
    { scales },
  )
}
