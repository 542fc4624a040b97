import type { Dayjs } from 'dayjs'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { Activity, StreamItem, UserRef } from '@/services/records'
import { isAboutComment, typeOf, type Reference } from './references'

declare module '@/app/registry' {
  interface Services {
    activitiesAggregator: ActivitiesAggregator
  }
}

/** An activity, which may stand for a run of them: then it is a copy of the newest. */
export interface MergedActivity extends Activity {
  /** Oldest first. */
  aggregated?: Activity[]
  aggr_message?: string
}

export type Entry = StreamItem | MergedActivity

export interface DayGroup {
  date: Dayjs
  formattedDate: string
  activities: Entry[]
}

/** The longest pause within a run, in seconds. */
const PAUSE = 900

function isAlike(a: Reference, b: Reference): boolean {
  if (!a || !b) return !a && !b
  if (typeof a === 'string' || typeof b === 'string') return typeOf(a) === typeOf(b)
  return a.type === b.type && (a.type !== 'CardLog' || (!!a.id && a.id === b.id))
}

/** Some are known by name only. */
const whoIs = ({ actor }: Activity) => (actor as UserRef | null)?.id ?? (actor as UserRef | null)?.username

const isAlikeButForObject = (a: Activity, b: Activity): boolean =>
  a.project_id === b.project_id &&
  a.verb === b.verb &&
  a.message === b.message &&
  whoIs(a) === whoIs(b) &&
  (['sub_object', 'target', 'origin'] as const).every((name) => isAlike(a[name], b[name]))

/** What stands for both, if anything does. */
function merge(entry: MergedActivity, item: Activity, mayCount: boolean): MergedActivity | undefined {
  const aggregated = [...(entry.aggregated ?? [entry]), item]
  if (isAlikeButForObject(entry, item)) {
    if (isAlike(entry.object, item.object)) return item
    return { ...item, aggregated, aggr_message: _(item.message.replace(/\{object\}/gi, '{aggrObjects}')) }
  }
  if (!mayCount) return
  const aggr_message = _('{count} activities', { count: aggregated.length })
  return { ...item, aggregated, aggr_message, actor: null }
}

const canMerge = (item?: Entry): item is MergedActivity =>
  item?.stream_type === 'activity' && !isAboutComment(item)

/** Makes few lines of many activities. */
export class ActivitiesAggregator extends Injectable('dateFormatter') {
  /** Items come oldest first. With `force` time doesn't count, and unlike activities are counted, but for the newest. */
  aggregate(items: readonly StreamItem[], force = false): Entry[] {
    const entries: Entry[] = []
    for (const item of items) {
      const last = entries.at(-1)
      const merged =
        canMerge(last) &&
        canMerge(item) &&
        (force || this.secondsOf(item) - this.secondsOf(last) <= PAUSE) &&
        merge(last, item, force && item !== items.at(-1))
      if (merged) entries[entries.length - 1] = merged
      else entries.push(item)
    }
    return entries
  }

  groupByDate(entries: readonly Entry[]): DayGroup[] {
    const days: DayGroup[] = []
    let [start, end] = [Infinity, -Infinity]
    for (const entry of entries) {
      const seconds = this.secondsOf(entry)
      if (seconds < start || seconds >= end) {
        const date = this.dateFormatter.parseTimestamp(entry.date).startOf('day')
        ;[start, end] = [date.unix(), date.add(1, 'day').startOf('day').unix()]
        days.push({ date, formattedDate: this.dateFormatter.format(date, 'LL'), activities: [] })
      }
      days.at(-1)!.activities.push(entry)
    }
    return days
  }

  oldestFirst(items: readonly StreamItem[]): StreamItem[] {
    const byId = (a: StreamItem, b: StreamItem) => (a.id < b.id ? -1 : Number(a.id > b.id))
    return items.toSorted((a, b) => this.secondsOf(a) - this.secondsOf(b) || byId(a, b))
  }

  private secondsOf({ date }: Entry): number {
    return typeof date === 'number' ? date : this.dateFormatter.parseTimestamp(date).unix()
  }
}
