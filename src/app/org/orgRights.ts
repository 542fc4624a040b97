import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { Org } from '@/services/records'
import type { StoredOrg } from './orgStore'
import type { StoredTeam } from './teamStore'

const levels = { member: 0, manager: 2, admin: 3, owner: 4 }

const isProductAdmin = () => !!services.currentUser.is_morvane_admin

/**
 * For the settings, which are open to every administrator of the product. The pages go by the flags of the record
 * instead, as below: those are all false for such an administrator who is not a member.
 */
export const reaches = (org: Org, level: keyof typeof levels): boolean =>
  isProductAdmin() || (live(org).permission ?? -1) >= levels[level]

/** Its logo and banner. */
export const mayCustomize = (org: StoredOrg): boolean => live(org).isOwner && !org.locked

/** Inviting, adding teams, seeing archives: what a lock takes from administrators. */
export const mayManage = (org: StoredOrg): boolean => live(org).isAdmin && !org.locked

export const mayManageTeam = (org: StoredOrg, team: StoredTeam): boolean =>
  !live(org).locked && (org.isAdmin || live(team).isAdmin)

/** Teams are made of the organisation's members. */
export const mayJoinTeam = (org: StoredOrg, team: StoredTeam): boolean =>
  live(org).isMember && !live(team).isMember && team.org_members_can_autojoin

export function mayCreateProjects(org: StoredOrg, team?: StoredTeam): boolean {
  if (isProductAdmin()) return true
  return live(org).can_create_projects && !org.locked && (org.isAdmin || live(team ?? org).isManager)
}
