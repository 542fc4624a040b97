import dayjs from '@/app/common/dates/dayjs'
import { services } from '@/app/registry'
import type { Id, UserRef } from '@/services/records'

/** A card came into a group. */
export interface HistoryEntry {
  group_id?: Id | null
  group_type_id?: number | null
  group: string
  created_at: number | string
  user?: Pick<UserRef, 'display_name' | 'deleted'> | null
}

export interface Stay extends HistoryEntry {
  /** Until the card came into the next group of that type, or until now; in words. */
  duration: string
}

/** Entries come, and stay, oldest first. */
export function staysByGroupType(history: readonly HistoryEntry[]): Map<number, Stay[]> {
  const dateOf = (entry?: HistoryEntry) =>
    entry ? services.dateFormatter.parseTimestamp(entry.created_at) : dayjs()
  const known = history.filter(({ group_id, group_type_id }) => group_id && group_type_id)
  const typeIds = new Set(known.map(({ group_type_id }) => group_type_id!))
  return new Map(
    [...typeIds].map((id) => [
      id,
      known
        .filter(({ group_type_id }) => group_type_id === id)
        .map((entry, index, all) => ({ ...entry, duration: dateOf(entry).to(dateOf(all[index + 1]), true) })),
    ]),
  )
}
