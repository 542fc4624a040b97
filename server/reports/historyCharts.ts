/*
 * Shows how cards moved through the groups of a context: how many stood in each group per day, and
 * how long they stayed on average. Recorded stays and the cards' present groups are merged into
 * time spans, which are then gathered by group title. A span that has not ended runs to Infinity,
 * and each chart must deal with that before it calculates.
 */
import { db, now, type Stay, type StoredGroup } from '../db.ts'
import { dayOf, drawn, lastDays, lyingScales, sum } from './answers.ts'
import { colorsOf, groupsOf, titlesOf } from './groupings.ts'
import type { Source } from './source.ts'

/** Where the cards have been. What is not known to have begun later began with the card. */
function staysIn(groups: StoredGroup[], { cards }: Source) {
  const titles = new Map<unknown, string>(groups.map(({ id, title }) => [id, title]))
  const known = new Map<unknown, Stay[]>(cards.map(({ id }) => [id, []]))
  // Stays of cards outside the source find no list and are skipped.
  for (const stay of db.stays.all()) known.get(stay.card_id)?.push(stay)
  return cards.flatMap((card) => {
    const stays = known
      .get(card.id)!
      .map(({ group, from, to }) => ({ id: group.id, from, to: to ?? Infinity }))
    // A present group without an open stay gets a span from the card's creation. A card created at
    // 100 with no recorded stay in its group 7 yields 100 to Infinity there.
    const current = card.groups
      .filter(({ id }) => !stays.some((stay) => stay.id === id && stay.to === Infinity))
      .map(({ id }) => ({ id, from: card.created_at, to: Infinity }))
    return [...stays, ...current].flatMap(({ id, ...time }) => {
      // Stays in groups that were not asked for, or are archived, have no title here and drop out.
      const title = titles.get(id)
      return title === undefined ? [] : { title, ...time }
    })
  })
}

function historyOf(source: Source) {
  const groups = groupsOf(source, source.options.group_type_id)
  const stays = staysIn(groups, source)
  const colorOf = colorsOf(groups)
  // Groups of the same title, perhaps from several workspaces, become one entry.
  return titlesOf(groups).map((label) => ({
    label,
    color: colorOf(label),
    stays: stays.filter(({ title }) => title === label),
  }))
}

export function cumulativeFlow(source: Source) {
  const days = lastDays(30)
  const datasets = historyOf(source).map(({ label, color, stays }) => {
    // Infinity has no calendar day, so an open span gets false as its end, which the count below
    // takes as still there.
    const spans = stays.map(({ from, to }) => ({ from: dayOf(from), to: to < Infinity && dayOf(to) }))
    // The day of entry counts, the day of leaving does not: a stay from day 3 to day 5 counts on 3
    // and 4, and one that begins and ends on the same day counts nowhere.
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
  // Open stays are cut off at the present. Stays of 60 and 121 give 1000 * 181 / 2 = 90500; a
  // group without stays gives null instead of dividing by zero.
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
