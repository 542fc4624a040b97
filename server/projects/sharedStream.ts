import type { Activity } from '../../src/services/records.ts'
import { isInJournal, streamFor } from '../cards/rules/journal.ts'
import { db, now, type StoredStreamItem, type StoredView } from '../db.ts'

const DAY = 24 * 3600
/** The reader's days may lie this far from ours. */
const WIDEST = 14 * 3600

/** Days are written "2026-12-31", by older clients as Unix seconds. */
type Range = string | Record<'start' | 'end', string | number>
type Query = { verb: string | string[] } & Partial<
  Record<(typeof references)[number], true | { type?: string }>
>

interface Options {
  filters?: { actors?: number[]; actions?: Query[]; dates?: Range }
  logsTypeId?: number
  logsDateRange?: Range
}

const references = ['object', 'sub_object', 'origin', 'target'] as const

/** The first and the last day of a named range, counted back from the day of `date`. */
function daysBack(name: string, date: Date): number[] {
  const weekday = (date.getUTCDay() + 6) % 7
  const ranges: Partial<Record<string, number[]>> = {
    yesterday: [1, 1],
    this_week: [weekday, 0],
    last_week: [weekday + 7, weekday + 1],
    last_seven_days: [6, 0],
    last_thirty_days: [29, 0],
    this_month: [date.getUTCDate() - 1, 0],
    this_year: [Math.floor((+date - Date.UTC(date.getUTCFullYear(), 0)) / 1000 / DAY), 0],
  }
  return ranges[name] ?? [0, 0]
}

const secondsOf = (day: string | number) => (typeof day === 'string' ? Date.parse(day) / 1000 : day)

/** Wide enough for readers anywhere, who cut it to their own days. */
function within(range: Range): (item: StoredStreamItem) => boolean {
  const spanAt = (name: string, offset: number) => {
    const local = now() + offset
    const midnight = local - (local % DAY) - offset
    const [first, last] = daysBack(name, new Date(local * 1000))
    return [midnight - first * DAY, midnight + (1 - last) * DAY]
  }
  const ends =
    typeof range === 'string'
      ? Array.from({ length: 29 }, (_, hour) => spanAt(range, hour * 3600 - WIDEST)).flat()
      : [secondsOf(range.start) - DAY, secondsOf(range.end) + 2 * DAY]
  const [from, to] = [Math.min(...ends), Math.max(...ends)]
  return ({ date }) => Number(date) >= from && Number(date) <= to
}

const isOfKind = (activity: Activity, query: Query): boolean =>
  [query.verb].flat().includes(activity.verb) &&
  references.every((name) => {
    const [wanted, held] = [query[name], activity[name]]
    return !wanted || (wanted === true ? !!held : typeof held === 'object' && held?.type === wanted.type)
  })

/** The category that a logs view shows: its own, or else the first by name. */
export function logTypeOf({ project_id, mode_options }: StoredView) {
  const types = db.logTypes.where(({ used_by }) => used_by.includes(project_id!))
  const chosen = types.find(({ id }) => id === (mode_options as Options | null)?.logsTypeId)
  return chosen ?? types.sort((a, b) => a.name.localeCompare(b.name)).at(0)
}

/** The entries that a journal or a logs view shows; none for other modes. */
export function streamOfView(view: StoredView): StoredStreamItem[] {
  const { filters = {}, logsDateRange = 'last_thirty_days' } = (view.mode_options ?? {}) as Options
  const inRange = (range: Range) =>
    db.stream
      .where(({ project_id }) => project_id === view.project_id)
      .filter(within(range))
      .map(streamFor(null))
  if (view.mode === 'logs') {
    const type = logTypeOf(view)
    return inRange(logsDateRange).filter((item) => item.stream_type === 'log' && item.type_id === type?.id)
  }
  if (view.mode !== 'activities') return []
  const { actors = [], actions = [], dates = 'today' } = filters
  return inRange(dates).filter(
    (item) =>
      isInJournal(item) &&
      (!actors.length || actors.some((id) => typeof item.actor === 'object' && item.actor?.id === id)) &&
      (!actions.length || actions.some((query) => isOfKind(item, query))),
  )
}
