import { computed, proxyRefs } from 'vue'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { CardGroup, CardGroupType, Project } from '@/services/records'

/** What the user may do right now with a group type and its groups. */
export function useGroupRights(project: Project, groupType: CardGroupType) {
  const { connectivity, rolePermissions } = useServices()
  const editableOnline = () => !live(project).is_archived && !connectivity.offline
  // The types that hold the choices of a field are set up, and deleted, with that field.
  const isTypeEditable = () => editableOnline() && !groupType.attribute_id

  return proxyRefs({
    canCreateGroups: computed(() => editableOnline() && rolePermissions.canAddGroup(project)),
    canEditGroupType: computed(
      () =>
        isTypeEditable() &&
        rolePermissions.isAllowedInProject(project, 'card_group_type', 'EDIT', groupType.id),
    ),
    canDeleteGroupType: computed(
      () =>
        isTypeEditable() &&
        rolePermissions.isAllowedInProject(project, 'card_group_type', ['CREATE', 'EDIT', 'DELETE']),
    ),
    hasOptions: ({ id }: CardGroup) =>
      editableOnline() && rolePermissions.canOpenGroupActionsMenu(project, id),
  })
}
