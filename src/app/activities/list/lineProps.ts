import type { ActivityStore } from '../activityStore'
import type { EntryCard } from '../entries/entryActions'

/** What a list hands on to each of its lines. */
export interface LineProps {
  store?: ActivityStore
  /** The card whose list this is. */
  card?: EntryCard
  /** The time of day, in place of "2 hours ago". */
  hoursOnly?: boolean
  /** Such as "comments:edit" and "logs:delete_mine". */
  actions?: readonly string[]
  showRequestIndicatorInComment?: boolean
  /** An activity about a comment shows as that comment. */
  isStream?: boolean
}
