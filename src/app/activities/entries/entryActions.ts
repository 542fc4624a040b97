import type { Card, StreamItem } from '@/services/records'

/** Entries show in places that know little of their card, such as the inbox. */
export type EntryCard = Pick<Card, 'id' | 'project_id' | 'title' | '_temp'>

const prefixes = { comment: 'comments:', log: 'logs:', activity: 'activities:' }
const onlyForAuthor = ['edit_temporarily', 'delete_mine']

/** Of the actions of a list, those that the user has on one entry, by their plain names. */
export function actionsFor(
  item: StreamItem,
  actions: readonly string[] = [],
  userId?: number | null,
): string[] {
  const prefix = prefixes[item.stream_type]
  const isOwn = item.stream_type !== 'activity' && !!userId && item.user?.id === userId
  return actions
    .filter((action) => action.startsWith(prefix))
    .map((action) => action.slice(prefix.length))
    .filter((action) => isOwn || !onlyForAuthor.includes(action))
    .map((action) => (action === 'delete_mine' ? 'delete' : action))
}

/** Whether any of the names is allowed; all of them, if one is written with "&" in front. */
export function can(allowed: readonly string[] | undefined, ...names: string[]): boolean {
  const isAllowed = (name: string) => !!allowed?.includes(name.replace(/^&/, ''))
  return names.some((name) => name.startsWith('&')) ? names.every(isAllowed) : names.some(isAllowed)
}
