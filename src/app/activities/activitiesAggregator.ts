import type { Dayjs } from 'dayjs'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { Activity, ActivityRef, StreamItem, UserRef } from '@/services/records'
import { isAboutComment, labelOf, typeOf, type Reference } from './references'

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

/** What has no id goes by its text. */
const keyOf = (reference: Reference): string =>
  reference ? `${typeOf(reference)} ${(reference as ActivityRef).id ?? labelOf(reference)}` : ''

/** Some are known by name only. */
const whoIs = ({ actor }: Activity) => (actor as UserRef | null)?.id ?? (actor as UserRef | null)?.username

const isAlikeButForObject = (a: Activity, b: Activity): boolean =>
  a.project_id === b.project_id &&
  a.verb === b.verb &&
  a.message === b.message &&
  whoIs(a) === whoIs(b) &&
  (['sub_object', 'target', 'origin'] as const).every((name) => keyOf(a[name]) === keyOf(b[name]))

const canMerge = (item: StreamItem): item is Activity =>
  item.stream_type === 'activity' && !isAboutComment(item)

/** What shares a line. */
interface Run {
  newest: StreamItem
  /** Of alike activities about one object only the newest. */
  activities: Map<unknown, Activity>
  /** They have little in common. */
  isCounted?: boolean
}

function entryOf({ newest, activities, isCounted }: Run): Entry {
  if (activities.size < 2) return newest
  const aggregated = [...activities.values()]
  const item = newest as Activity
  return isCounted
    ? {
        ...item,
        aggregated,
        actor: null,
        aggr_message: _('{count} activities', { count: aggregated.length }),
      }
    : { ...item, aggregated, aggr_message: _(item.message.replace(/\{object\}/gi, '{aggrObjects}')) }
}

/** Makes few lines of many activities. */
export class ActivitiesAggregator extends Injectable('dateFormatter') {
  /** Items come oldest first. With `force` time doesn't count, and unlike activities are counted, but for the newest. */
  aggregate(items: readonly StreamItem[], force = false): Entry[] {
    const runs: Run[] = []
    for (const item of items) {
      const run = runs.at(-1)
      const newest = run?.newest
      const mayJoin =
        newest &&
        canMerge(newest) &&
        canMerge(item) &&
        (force || this.secondsOf(item) - this.secondsOf(newest) <= PAUSE)
      const isAlike = mayJoin && !run.isCounted && isAlikeButForObject(newest, item)
      if (isAlike || (mayJoin && force && item !== items.at(-1))) {
        const key = isAlike ? keyOf(item.object) : item.id
        run.activities.delete(key)
        run.activities.set(key, item)
        run.newest = item
        run.isCounted ||= !isAlike
      } else {
        runs.push({ newest: item, activities: new Map(canMerge(item) ? [[keyOf(item.object), item]] : []) })
      }
    }
    return runs.map(entryOf)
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
