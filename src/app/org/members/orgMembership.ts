import { write } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { OrgMember } from '@/services/records'
import type { StoredOrg } from '../orgStore'

/** For members and invitations alike. */
export function sendLevel(org: { id: number }, member: { id: number }, perm: number): Promise<OrgMember> {
  const path = { org_id: org.id, member_id: member.id }
  return write({
    send: services.org_membersService.update_member_permission.prepare({ ...path, perm }).put,
    save: (answer: OrgMember) => services.orgMemberStore.upsert({ ...answer, org_id: org.id }),
  })
}

/** For members and invitations alike. Answers the organisation with its new count. */
export function removeFromOrg(org: StoredOrg, member: OrgMember): Promise<StoredOrg> {
  const { org_membersService, orgMemberStore, orgStore } = services
  const counter = member.user ? 'nb_members' : 'nb_invites'
  return write({
    send: org_membersService.remove_member.prepare({ org_id: org.id, member_id: member.id }).delete,
    save() {
      orgMemberStore.removeAll({ id: member.id })
      return orgStore.upsert(org, { [counter]: Math.max((org[counter] ?? 0) - 1, 0) })
    },
  })
}
