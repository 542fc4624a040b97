/*
 * Saves changes to a group's settings and ties its color and icon to the shared menu items for
 * looks.
 */
import { combinedWatch, type MenuItemSpec } from '@/app/common/menu'
import { colorItems, iconItems } from '@/app/common/menu/lookItems'
import { services } from '@/app/registry'
import type { CardGroup } from '@/services/records'
import type { GroupChanges } from '../cardGroupActions'

/**
 * Sends only what differs, so that two quick edits, or those of two people, don't undo each other.
 */
export function changeGroup(group: CardGroup, changes: GroupChanges): Promise<void> {
  const names = Object.keys(changes) as (keyof GroupChanges)[]
  // Null, undefined, false, 0 and '' count as equal, so clearing an empty description sends
  // nothing. If one field differs, all of changes is sent, so callers pass just what was edited.
  if (names.every((name) => (changes[name] || null) === (group[name] || null))) return Promise.resolve()
  return services.cardGroupActions.update(group, changes)
}

/**
 * get reads the group at each call, so an item shows the present value after a change.
 */
export const lookOf = (group: CardGroup, name: 'color' | 'icon') => ({
  get: () => group[name],
  save: (value: string | null) => changeGroup(group, { [name]: value }),
  watch: combinedWatch(group),
})

export const iconAndColorItems = (group: CardGroup): MenuItemSpec[] => [
  ...iconItems(lookOf(group, 'icon'), group.color),
  ...colorItems(lookOf(group, 'color')),
]
