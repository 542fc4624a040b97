import { sendRemoval } from '@/app/common/records/sendOnce'
import { ifChanged, write } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { ApiFailure } from '@/services/apiTypes'
import type { OrgMember } from '@/services/records'
import type { StoredOrg } from '../orgStore'

/** For members and invitations alike. */
export function sendLevel(org: { id: number }, { id }: { id: number }, perm: number): Promise<OrgMember> {
  const { org_membersService, orgMemberStore, orgStore } = services
  const { list_members, update_member_permission } = org_membersService
  const sent = write({
    send: update_member_permission.prepare({ org_id: org.id, member_id: id, perm }).put,
    lookUp: ifChanged(list_members(org.id).get, { id, permission: perm }),
    save: (answer: OrgMember) => orgMemberStore.upsert({ ...answer, org_id: org.id }),
  })
  // Only the organisation's own answer lists all members for certain, and so tells who is gone.
  sent.catch(({ status }: ApiFailure) => void (status === 404 && orgStore.loader().get.load(org.id)))
  return sent
}

/** For members and invitations alike. Answers the organisation with its new count. */
export function removeFromOrg(org: StoredOrg, { id, user }: OrgMember): Promise<StoredOrg> {
  const { org_membersService, orgMemberStore, orgStore } = services
  const counter = user ? 'nb_members' : 'nb_invites'
  return write({
    send: sendRemoval(org_membersService.remove_member.prepare({ org_id: org.id, member_id: id }).delete),
    save() {
      // Pressed twice, it counts once.
      const isCounted = !user || orgMemberStore.exists(id)
      orgMemberStore.removeAll({ id })
      return orgStore.upsert(org, { [counter]: Math.max((org[counter] ?? 0) - Number(isCounted), 0) })
    },
  })
}
