import type { CardGroup } from '@/services/records'

/**
 * The position for a group that was dragged to another place: that of the group it passed last. `groups` is the order
 * after the drop.
 */
export function positionAmongGroups(
  groups: readonly Pick<CardGroup, 'position'>[],
  from: number,
  to: number,
): number | undefined {
  if (from === to) return undefined
  return groups.at(to > from ? Math.max(to - 1, 0) : Math.min(to + 1, groups.length - 1))?.position
}
