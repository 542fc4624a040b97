/*
 * Holds the types for the data of the admin area: its configuration, figures, organisations,
 * memberships and users. It also adds two optional fields to the server's configuration. Nothing
 * here exists at run time.
 */
import type { Timestamp } from '@/services/records'

declare module '@/app/main/session/config' {
  interface ServerConfig {
    has_approved_domains?: boolean
    /** Every administrator is a super administrator then. */
    admin_can_access_all_projects?: boolean
  }
}

export interface AdminConfig {
  has_logs?: boolean
  can_add_new_users?: boolean
}

/**
 * Every figure may be absent, so readers have to allow for undefined.
 */
export interface AdminStats {
  total_users?: number
  activate_users_30days?: number
  disabled_users?: number
  observers?: number
  total_orgs?: number
  total_projects?: number
}

export interface AdminOrg {
  id: number
  name: string
  slug: string
  nb_members: number
  nb_projects: number
  status: string
  created_at: Timestamp
}

/**
 * Follows `AdminOrg`: a field added there appears here too, unless it is named among the omitted
 * ones.
 */
export interface AdminMembership extends Omit<AdminOrg, 'status' | 'created_at'> {
  permission: number
}

/**
 * Apart from `signup_at`, the times can be null. `2fa_enabled` begins with a digit and therefore
 * needs quotes and access by brackets.
 */
export interface AdminUser {
  id: number
  username: string
  display_name: string | null
  email: string
  role: 'observer' | 'user' | 'admin' | 'superadmin'
  is_disabled: boolean
  disabled_at: Timestamp | null
  is_auto_disabled: boolean
  must_reset_password_at_login: boolean
  can_join_organizations: boolean
  can_create_organizations: boolean
  can_create_projects: boolean
  can_create_private_projects: boolean
  system_message: string | null
  nb_projects: number
  nb_org_memberships: number
  last_activity_at: Timestamp | null
  last_access_at: Timestamp | null
  last_login_at: Timestamp | null
  signup_at: Timestamp
  '2fa_enabled': boolean
  is_from_approved_domain?: boolean
  created_by?: { username: string } | null
  invited_by?: { username: string } | null
}
