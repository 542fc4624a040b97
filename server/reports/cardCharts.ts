import { compute, filterCards } from '../cards/rules/queries.ts'
import type { StoredCard } from '../db.ts'
import { drawn, rounded, withValues } from './answers.ts'
import { byFields, byGroups, byState, type Grouping, groupsOf, readGrouping, split } from './groupings.ts'
import { type Source, textOption } from './source.ts'

const resultOf = (source: Source, option: string, cards = source.cards) =>
  rounded(compute(textOption(source, option), { cards }, source.user))

export function query(source: Source) {
  const [formula, groupBy, viz] = ['query', 'group_by', 'viz'].map((name) => textOption(source, name))
  // Also where there is no group to compute it for, a formula that makes no sense is said to be so.
  const whole = resultOf(source, 'query')
  if (!groupBy) {
    const filter = /^query\((.+),\s*count\(\)\)$/.exec(formula.trim())?.[1]
    return { type: 'value', data: whole, ...(filter && !filter.includes('query(') && { filter }) }
  }
  const parts = split(source.cards, readGrouping(source, groupBy), 'None')
  const labels = parts.map(([label]) => label)
  const data = parts.map(([, cards]) => resultOf(source, 'query', cards))
  if (!['bar', 'pie', 'line'].includes(viz))
    return { type: 'table', data: data.map((value) => [value]), options: { rowLabels: labels } }
  return drawn(viz, labels, [{ label: formula === 'count()' ? 'Cards' : formula, data }], withValues(viz))
}

export const progress = (source: Source) => ({
  type: 'progress',
  data: { value: resultOf(source, 'value_query') ?? 0, total: resultOf(source, 'total_query') ?? 0 },
})

export const matchingCards = (source: Source): StoredCard[] =>
  filterCards(source.cards, textOption(source, 'filter'), source.user)

/** Clients search for the cards themselves. Here the filter is only tried. */
export function cards(source: Source) {
  matchingCards({ ...source, cards: [] })
  return { type: 'cards' }
}

function counted(type: string, cards: StoredCard[], grouping: Grouping, rest?: string) {
  const parts = split(cards, grouping, rest)
  const labels = parts.map(([label]) => label)
  return drawn(
    type,
    labels,
    [{ label: 'Cards', data: parts.map(([, held]) => held.length) }],
    withValues(type),
  )
}

const byAssignee = byFields(({ type }) => type === 'members')
const open = ({ cards }: Source) => cards.filter(({ finished }) => !finished)

export const assignees = (source: Source) => counted('doughnut', open(source), byAssignee, 'Nobody')

export const states = (source: Source) => counted('doughnut', source.cards, byState)

export const groups = (source: Source) =>
  counted('bar', source.cards, byGroups(groupsOf(source, source.options.group_type_id)))

export function workload(source: Source) {
  const parts = split(open(source), byAssignee)
  const late = parts.map(([, cards]) => filterCards(cards, '{$date}<today()', source.user).length)
  const datasets = [
    { label: 'On time', data: parts.map(([, cards], index) => cards.length - late[index]) },
    { label: 'Overdue', data: late },
  ]
  const scales = {
    xAxes: [{ stacked: true, ticks: { precision: 0 } }],
    yAxes: [{ stacked: true, ticks: { autoSkip: false } }],
  }
  return drawn(
    'horizontalBar',
    parts.map(([label]) => label),
    datasets,
    { scales },
  )
}
