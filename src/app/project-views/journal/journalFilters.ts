/*
 * Keeps the filters of the journal in the view mode options of the board and turns them into a
 * test for single activities. Stored ids and queries are first resolved against the present
 * members and presets, and what no longer resolves is dropped. The menus change the filters
 * through `changeJournalFilters`, and `journalTest` applies them.
 */
import type { ActivityActionPreset, ActivityQuery } from '@/app/activities/defaultActivityActions'
import type { RangeChoice } from '@/app/common/dates/dateFormatter'
import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { Activity, StreamItem, UserRef } from '@/services/records'
import { isEqual } from '@/store'
import { daySpan, liesIn } from '../modes/daySpan'

declare module '@/app/project/board/boardScope' {
  interface ViewModeOptions {
    filters?: JournalFilters
  }
}

export interface JournalFilters {
  /** Ids of users; none: everybody. */
  actors?: number[]
  /** None: every action. */
  actions?: ActivityQuery[]
  /** Absent: today. */
  dates?: RangeChoice
}

export const journalFilters = (): JournalFilters => services.boardContext.getViewModeOptions().filters ?? {}

/**
 * The changes are laid over the present filters, so setting the people keeps the actions and
 * dates.
 */
export const changeJournalFilters = (changes: JournalFilters): void =>
  void services.boardContext.getViewModeOptions().update('filters', { ...journalFilters(), ...changes })

/**
 * Members without a user are left out.
 */
export function boardUsers(): UserRef[] {
  const { boardContext, projectMemberStore } = services
  const members = live(projectMemberStore).scopedByProject(boardContext.getProject()).query().toArray()
  return members.flatMap(({ user }) => user ?? [])
}

/** Those who have left the workspace don't count. */
export const chosenActors = ({ actors }: JournalFilters, users: readonly UserRef[]): UserRef[] =>
  (actors ?? []).flatMap((chosen) => users.find(({ id }) => id === chosen) ?? [])

export function chosenActions({ actions }: JournalFilters): ActivityActionPreset[] {
  const presets = services.defaultActivityActions.get()
  return (actions ?? []).flatMap(
    (chosen) => presets.find(({ queryParams }) => isEqual(queryParams, chosen)) ?? [],
  )
}

function matches(activity: Activity, query: ActivityQuery): boolean {
  // The query may hold one verb or a list of them; `flat` makes a list of either.
  if (![query.verb].flat().includes(activity.verb)) return false
  return (['object', 'sub_object', 'origin', 'target'] as const).every((name) => {
    const [wanted, held] = [query[name], activity[name]]
    if (!wanted) return true
    // `true` asks only that the activity has this part, whatever it is.
    if (wanted === true || !held) return !!held
    // The part matches if laying the wanted properties over it changes nothing. {type: 'Card', id:
    // 7} fits {type: 'Card'}, but not {type: 'CardGroup'}.
    return typeof held === 'object' && isEqual({ ...held, ...wanted }, held)
  })
}

/** The test that an activity must pass to stand in the journal. */
export function journalTest(
  filters: JournalFilters,
  users: readonly UserRef[],
): (item: StreamItem) => boolean {
  // Resolved once, so the returned test doesn't follow later changes of filters or members. An
  // empty set lets everybody pass, so with [99] as the only and unknown id the journal isn't
  // narrowed by person.
  const actors = new Set<unknown>(chosenActors(filters, users).map(({ id }) => id))
  const actions = chosenActions(filters)
  const span = daySpan(services.dateFormatter.rangeToActiveRange(filters.dates))
  return (item) =>
    item.stream_type === 'activity' &&
    liesIn(span, item) &&
    (!actors.size || (typeof item.actor === 'object' && actors.has(item.actor?.id))) &&
    (!actions.length || actions.some(({ queryParams }) => matches(item, queryParams)))
}
