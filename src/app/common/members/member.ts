import type { Id, UserRef } from '@/services/records'

declare module '@/app/main/session/config' {
  interface ServerConfig {
    max_invites_at_once?: number
  }
}

/** A member of a workspace, an organisation or a team, or (without `user`) somebody who has been invited. */
export interface Member {
  id: Id
  user?: UserRef
  email?: string
  role?: { id?: Id | null; name: string } | null
  /** The level, which is the id of a role where the roles are levels. */
  permission?: number
  is_org_admin?: boolean
  is_observer?: boolean
  teams?: { id: number; name: string }[]
}

export interface MemberRole {
  /** Null stands for no role. */
  id: Id | null
  name: string
  description?: string | null
}

/** How the owner of an invitation form tells it that its call has ended. */
export interface InviteCallbacks {
  /** The invitations were sent: the form is ready for the next ones. */
  success: () => void
  /** They were not: what was typed stays. */
  error: () => void
}
