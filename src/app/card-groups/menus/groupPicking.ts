/*
 * Separates a menu of groups from what its picks do. Both functions return the same interface: one
 * reports picks to the caller's callbacks, the other changes a card directly after checking the
 * user's rights. In both, a type with one group per card replaces the group instead of toggling
 * it.
 */
import { services } from '@/app/registry'
import type { Card, CardGroup } from '@/services/records'
import type { GroupsMenuOptions } from './groupsMenuFactory'

/** What the picks in a menu of groups mean, and which of them are allowed. */
export interface GroupPicking {
  isPicked(group: CardGroup): boolean
  canPick(group: CardGroup): boolean
  pick(group: CardGroup): void
  /** Absent where "None" is not offered. */
  clear?: () => void
  canCreate: boolean
  canEdit(group: CardGroup): boolean
}

/** Each pick goes to the callbacks of the caller. */
export function pickingForCaller(options: GroupsMenuOptions): GroupPicking {
  const { groupType, groups, isInGroup, toggled, relocated, removed, canSelect = () => true } = options
  // Without a callback for picks, no group can be picked and none created.
  const isHeard = !!(relocated ?? toggled)
  return {
    isPicked: (group) => !!isInGroup?.(group),
    canPick: (group) => isHeard && canSelect(group, options),
    pick(group) {
      // Called without a group, canSelect asks whether picking is possible at all. With no
      // relocated callback, the pick falls back to toggled.
      if (groupType?.one_group_per_card && canSelect() && relocated) relocated(group)
      else toggled?.(group)
    },
    clear: removed && groupType && canSelect() ? () => removed(groupType, groups) : undefined,
    canCreate: isHeard,
    canEdit: () => false,
  }
}

/** Each pick changes the groups of the card. */
export function pickingForCard(card: Card, options: GroupsMenuOptions): GroupPicking {
  const { cardActions, projectStore, rolePermissions } = services
  const { groupType, canSelect = () => true } = options
  const project = projectStore.tryGetForCard(card)
  const fieldId = groupType?.attribute_id
  const mayEditField =
    !!project && (!fieldId || rolePermissions.isAllowedInProject(project, 'attribute', 'EDIT', fieldId))
  // Without a group, the right is asked for in general. A type tied to a field also needs the
  // right to edit that field.
  const mayMove = (group?: Pick<CardGroup, 'id'>) =>
    mayEditField && rolePermissions.isAllowedInProject(project, 'card_group', 'MOVE_CARDS', group?.id)
  // Clearing takes the card out of all its groups of this type, so one group that the user may not
  // move cards from is enough to forbid it. With no such groups, only mayEditField counts.
  const mayLeave =
    mayEditField && card.groups.filter(({ type_id }) => type_id === groupType?.id).every(mayMove)

  return {
    isPicked: (group) => card.groups.some(({ id }) => id === group.id),
    canPick: (group) => canSelect(group, options) && mayMove(group),
    pick(group) {
      if (groupType?.one_group_per_card) cardActions.relocate(card, group)
      else cardActions.toggleGroup(card, group)
    },
    clear:
      groupType && mayLeave && canSelect()
        ? () => cardActions.removeFromGroupType(card, groupType, card.position)
        : undefined,
    canCreate: !!project && mayMove() && rolePermissions.canAddGroup(project),
    canEdit: (group) => !!project && rolePermissions.canEditGroup(project, group.id),
  }
}
