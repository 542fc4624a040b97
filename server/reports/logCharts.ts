/*
 * Charts the logs of a category on the source's cards: their sum, their course over 14 days and
 * the share of each member. The logs are selected first, then a field to add up is chosen, with
 * its label and a function that totals any subset of them. Counting logs skips that second step,
 * so it also works for categories without a number.
 */
import type { CardLog } from '../../src/services/records.ts'
import { db } from '../db.ts'
import { badRequest } from '../refusal.ts'
import { inHours } from '../vql/values.ts'
import { dayOf, drawn, lastDays, rounded, sum } from './answers.ts'
import { type Source, typesNamed } from './source.ts'

function logsOf(source: Source) {
  // Refuses when nothing matches, so `types[0]` exists below. Given only a name, it may find
  // several categories, one per workspace for instance.
  const types = typesNamed(db.logTypes.all(), source.options.log_type_id, source)
  const cards = new Set<unknown>(source.cards.map(({ id }) => id))
  const logs = db.stream.where(
    (item) =>
      item.stream_type === 'log' && cards.has(item.card_id) && types.some(({ id }) => id === item.type_id),
  ) as CardLog[]
  return { types, logs }
}

/** What is added up is the first number or duration of the category. */
function amountsOf(source: Source) {
  const { types, logs } = logsOf(source)
  // The first category decides the field. Logs of the others are matched by the field's name, and
  // a log without it adds 0.
  const field = types[0].attributes.find(({ type }) => type === 'number' || type === 'time')
  if (!field) throw badRequest(`“${types[0].name}” has no number to add up`)
  const amountOf = ({ attributes }: CardLog) =>
    Number(inHours(attributes.find(({ name }) => name === field.name)?.value ?? 0))
  // A duration field “Travel” is labelled “Travel (h)”, while “Hours spent” already names its unit
  // and stays.
  const label = field.type === 'time' && !/hours/i.test(field.name) ? `${field.name} (h)` : field.name
  // Rounds after adding, so the members' rounded amounts may not add up exactly to the overall
  // sum.
  return { logs, label, total: (some: CardLog[]) => rounded(sum(some.map(amountOf))) }
}

function daily(logs: CardLog[], label: string, total: (logs: CardLog[]) => number) {
  const days = lastDays(14)
  // Each day totals its own subset, so a day without logs keeps its place on the axis; logs from
  // other days drop out.
  const data = days.map(({ day }) => total(logs.filter(({ date }) => dayOf(Number(date)) === day)))
  const scales = {
    xAxes: [{ ticks: { maxRotation: 0 } }],
    yAxes: [{ scaleLabel: { display: true, labelString: label }, ticks: { precision: 0 } }],
  }
  return drawn(
    'bar',
    days.map((day) => day.label),
    [{ label, data }],
    { scales },
  )
}

export function logsSum(source: Source) {
  const { logs, label, total } = amountsOf(source)
  return {
    type: 'table',
    data: [[total(logs)]],
    options: { columnLabels: [label], big: true, hideGrid: true },
  }
}

export function logsDaily(source: Source) {
  const { logs, label, total } = amountsOf(source)
  return daily(logs, label, total)
}

export const logsCount = (source: Source) => daily(logsOf(source).logs, 'Logs', ({ length }) => length)

export function logsByUser(source: Source) {
  const { logs, label, total } = amountsOf(source)
  // Keyed by id, so each person gets one row even if their logs carry separate user objects.
  const rows = [...new Map(logs.map(({ user }) => [user.id, user])).values()]
    .map((user) => ({ user, amount: total(logs.filter((log) => log.user.id === user.id)) }))
    .sort((a, b) => b.amount - a.amount)
  // Within one workspace the client can resolve ids to members itself; elsewhere the names are
  // sent.
  const people = source.isProject
    ? { rowLabels: rows.map(({ user }) => user.id), rowLabelFormat: 'user' }
    : { rowLabels: rows.map(({ user }) => user.display_name ?? user.username) }
  return {
    type: 'table',
    data: rows.map(({ amount }) => [amount]),
    options: { ...people, corner: 'Member', columnLabels: [label] },
  }
}
