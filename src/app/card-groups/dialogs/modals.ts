/*
 * Opens the dialogs about card groups. Managing, copying and moving mount Vue components through
 * openModal, which load on demand through dynamic imports, while the choice of roles is passed on
 * to roleObjExceptionsModal from the registry. The declaration below lets callers reach them as
 * typed entries of services.
 */
import { lazy } from '@/app/common/lazy'
import { openModal, type OpenDialog } from '@/app/common/modal'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Card, CardGroup, CardGroupType, Project } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    cardGroupCopyModal: typeof cardGroupCopyModal
    cardGroupMoveModal: typeof cardGroupMoveModal
    cardGroupRolesModal: typeof cardGroupRolesModal
    cardGroupTypeGroupsModal: typeof cardGroupTypeGroupsModal
  }
}

const GroupsModal = lazy(() => import('./GroupsModal.vue'))
const GroupTransferModal = lazy(() => import('./GroupTransferModal.vue'))

/** Manages the groups of one type on a board. */
export const cardGroupTypeGroupsModal = {
  open: (groupType: CardGroupType, parent: Card): OpenDialog<void> =>
    openModal(GroupsModal, { groupType, parent }, { windowClass: 'card-group-type-groups-modal' }),
}

/**
 * Copying and moving share one component. The isCopy prop alone tells them apart, and the move
 * leaves it out.
 */
export const cardGroupCopyModal = {
  open: (group: CardGroup): OpenDialog<void> =>
    openModal(GroupTransferModal, { group, isCopy: true }, { windowClass: 'card-group-copy-modal' }),
}

export const cardGroupMoveModal = {
  open: (group: CardGroup): OpenDialog<void> =>
    openModal(GroupTransferModal, { group }, { windowClass: 'card-group-move-modal' }),
}

/**
 * The roles dialog takes objects with a name, while a group has a title: { id: 4, title: 'Done' }
 * becomes { id: 4, name: 'Done' }.
 */
const named = ({ id, title }: CardGroup) => ({ id, name: title })

export const cardGroupRolesModal = {
  // A focusGroup of null is passed on as undefined, just like one left out.
  open: (project: Project, groups: readonly CardGroup[], focusGroup?: CardGroup | null) =>
    services.roleObjExceptionsModal.open({
      title: _('Edit which roles can move cards from/to groups'),
      project,
      objectType: 'card_group',
      objects: groups.map(named),
      focusObject: focusGroup ? named(focusGroup) : undefined,
      actions: [{ label: _('Move cards'), map: [{ object_type: 'card_group', actions: ['MOVE_CARDS'] }] }],
    }),
}
