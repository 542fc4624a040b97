/*
 * Opens two dialogs for bringing people in: one invites to an organisation, the other fills the
 * general picking dialog with what a team needs. Both are reached as services, for which the
 * registry's interface is extended here.
 */
import { lazy } from '@/app/common/lazy'
import { openModal } from '@/app/common/modal'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { StoredOrg } from '../orgStore'
import type { StoredTeam } from '../teamStore'
import { orgAddMembersToModal } from './orgAddMembersToModal'

declare module '@/app/registry' {
  interface Services {
    orgInviteMembersModal: typeof orgInviteMembersModal
    teamAddMemberModal: typeof teamAddMemberModal
  }
}

const OrgInviteMembersModal = lazy(() => import('./OrgInviteMembersModal.vue'), { offline: false })

export const orgInviteMembersModal = {
  open: (org: StoredOrg) => openModal(OrgInviteMembersModal, { org }),
}

export const teamAddMemberModal = {
  /** The store may not hold an organisation that the user only visits. */
  open: (team: StoredTeam, org = services.orgStore.getFromTeam(team)) =>
    orgAddMembersToModal.open({
      org,
      title: _('Add members to team'),
      // Compares with this team's id, so somebody who is in other teams of the organisation can
      // still be added.
      isMemberAddedFunc: ({ teams }) => teams.some(({ id }) => id === team.id),
      onAddCallback: (member) => void services.teamActions.addMember(team, member),
    }),
}
