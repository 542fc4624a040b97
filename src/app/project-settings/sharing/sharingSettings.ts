/*
 * Translates between the sharing flags of a workspace and three named levels, and picks a role for
 * guests. `levelOf` derives the level from the flags, and `sharingLevels` holds the flags that
 * lead to each level. The keys of the latter are typed by the result of the former, so a level
 * added to one must be added to the other.
 */
import { _ } from '@/app/common/translation'
import type { Role } from '@/services/records'

/** Who can see and join a workspace. */
export interface SharingSettings {
  is_public: boolean
  team_members_can_observe: boolean
  team_members_can_autojoin: boolean
  default_org_member_role_id: number | null
  /** The role of signed-in people who are no members. */
  public_role_id: number | null
}

export interface SharingOwner {
  id: number
  type?: string
  default_org_member_role_id?: number | null
  default_public_role_id?: number | null
}

interface SharingLevel {
  name: string
  icon: string
  description: string
  /** The other settings keep their values. */
  settings: Partial<SharingSettings>
}

/**
 * The settings of a level must give that level again in `levelOf`. That is why `team` also turns
 * `is_public` off.
 */
export const sharingLevels = (): Record<ReturnType<typeof levelOf>, SharingLevel> => ({
  private: {
    name: _('Private'),
    icon: 'lock',
    description: _('Only you and invited members can see and participate in the workspace'),
    settings: { is_public: false, team_members_can_observe: false },
  },
  team: {
    name: _('Team visible'),
    icon: 'users',
    description: _('Team members can see and optionnally join the workspace'),
    settings: { is_public: false, team_members_can_observe: true, team_members_can_autojoin: true },
  },
  shareable: {
    name: _('Shareable'),
    icon: 'globe',
    description: _('The workspace is visible to anybody with the link'),
    settings: { is_public: true },
  },
})

/**
 * `is_public` wins: with both flags set the level is "shareable". Joining and roles play no part.
 */
export const levelOf = ({ is_public, team_members_can_observe }: SharingSettings) =>
  is_public ? 'shareable' : team_members_can_observe ? 'team' : 'private'

/**
 * Actions of permissions tied to a project are left out. General permissions with 3 and 2 actions
 * and one of a project with 4 make 5.
 */
const actionsOf = ({ permissions }: Role) =>
  permissions.filter(({ project_id }) => !project_id).flatMap(({ actions }) => actions).length

/** Strangers get no more than they must. */
export const leastGuestRole = (roles: readonly Role[]): Role | undefined =>
  roles
    .filter((role) => role.is_authorized_as_guest)
    .sort((a, b) => actionsOf(a) - actionsOf(b) || a.id - b.id)[0]
