import { db, now, type StoredGroup } from '../db.ts'
import { dayOf, drawn, lastDays, lyingScales, sum } from './answers.ts'
import { colorsOf, groupsOf, titlesOf } from './groupings.ts'
import type { Source } from './source.ts'

interface Stay {
  title: string
  from: number
  /** Infinite while the card is still there. */
  to: number
}

/** Where the cards have been, by the journal. It may have gaps: where a card is now, the card itself knows. */
function staysIn(groups: StoredGroup[], { cards }: Source): Stay[] {
  const titles = new Map<unknown, string>(groups.map(({ id, title }) => [id, title]))
  const stays = new Map<unknown, Stay[]>(cards.map(({ id }) => [id, []]))
  for (const item of db.stream.all().toSorted((a, b) => Number(a.date) - Number(b.date))) {
    if (item.stream_type !== 'activity' || typeof item.target !== 'object') continue
    const title = item.target?.type === 'CardGroup' && titles.get(item.target.id)
    if (title) stays.get(item.card_id)?.push({ title, from: Number(item.date), to: Infinity })
  }
  return cards.flatMap((card) => {
    const own = stays.get(card.id)!
    for (const [index, stay] of own.entries()) stay.to = own[index + 1]?.from ?? Infinity
    const last = own.at(-1)
    const current = new Set(card.groups.flatMap(({ id }) => titles.get(id) ?? []))
    if (last && !current.delete(last.title)) last.to = Math.max(last.from, card.updated_at)
    const from = last && last.to < Infinity ? last.to : card.created_at
    return [...own, ...[...current].map((title) => ({ title, from, to: Infinity }))]
  })
}

function historyOf(source: Source) {
  const groups = groupsOf(source, source.options.group_type_id)
  const stays = staysIn(groups, source)
  const colorOf = colorsOf(groups)
  return titlesOf(groups).map((label) => ({
    label,
    color: colorOf(label),
    stays: stays.filter(({ title }) => title === label),
  }))
}

export function cumulativeFlow(source: Source) {
  const days = lastDays(30)
  const datasets = historyOf(source).map(({ label, color, stays }) => {
    const spans = stays.map(({ from, to }) => ({ from: dayOf(from), to: to < Infinity && dayOf(to) }))
    return {
      label,
      borderColor: color,
      fill: true,
      data: days.map(({ day }) => spans.filter(({ from, to }) => from <= day && (!to || to > day)).length),
    }
  })
  // What is finished lies at the bottom.
  return drawn(
    'line',
    days.map(({ label }) => label),
    datasets.reverse(),
    {
      tooltips: { mode: 'index', intersect: false },
      scales: {
        xAxes: [{ ticks: { maxRotation: 0 } }],
        yAxes: [{ stacked: true, ticks: { beginAtZero: true, precision: 0 } }],
      },
    },
  )
}

export function cycleTimes(source: Source) {
  const history = historyOf(source)
  const data = history.map(({ stays }) =>
    stays.length
      ? Math.round((1000 * sum(stays.map(({ from, to }) => Math.min(to, now()) - from))) / stays.length)
      : null,
  )
  return drawn(
    'horizontalBar',
    history.map(({ label }) => label),
    [{ label: 'Average stay', data, backgroundColor: history.map(({ color }) => color) }],
    {
      plugins: { datalabels: { display: 'auto', formatter: 'timedelta' } },
      scales: lyingScales({ type: 'timedelta', position: 'bottom' }),
    },
  )
}
