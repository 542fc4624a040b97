/*
 * Turns stored user records into the shapes in which they are answered, and creates and finds
 * those records. userRef gives the short form; memberRef and userAnswer build on it, so a change
 * to its name or avatar rules reaches both. The records live in db.users, where createUser inserts
 * them with a full set of defaults and findLogin looks them up.
 */
import type { User, UserRef } from '../../src/services/records.ts'
import { db, now, secretKey, type StoredUser } from '../db.ts'
import { fileAnswer } from '../files/answers.ts'
import { addBuiltinRoles } from '../projects/builtinRoles.ts'
import { badRequest } from '../refusal.ts'
import { hashPassword } from '../sessions.ts'

/**
 * The @ is part of the suffix, so neither a subdomain nor a longer domain that ends in the same
 * letters passes. Letter case counts here, unlike in findLogin.
 */
export const isFromApprovedDomain = ({ email }: { email: string }): boolean => email.endsWith('@example.com')

const avatarOf = (user: StoredUser): string => {
  // The sender of a form may have no account.
  if (!user.id) return '/static/img/guest-avatar.png'
  // When no stored file is found, the avatar is a path built from the user's id.
  const file = db.files.get(user.avatar_file_id)
  return file ? fileAnswer(file).url : `/files/avatars/${user.id}.svg`
}

/** A person as other records name them. */
export const userRef = (user: StoredUser): UserRef => ({
  id: user.id,
  username: user.username,
  display_name: user.display_name || user.username,
  avatar: avatarOf(user),
})

/** A person as lists of members show them. */
export const memberRef = (user: StoredUser): UserRef => ({
  ...userRef(user),
  email: user.email,
  is_from_approved_domain: isFromApprovedDomain(user),
})

/** Secrets, and what only the administration is told. */
const kept = new Set([
  'password',
  'two_factor_secret',
  'two_factor_draft',
  'two_factor_recovery',
  'api_keys',
  'third_party_accounts',
  'avatar_file_id',
  'is_disabled',
  'can_join_organizations',
  'created_at',
  'last_access_at',
  'account',
])

/**
 * Copies every stored key that is not in kept, so a new private field goes out with the answer
 * unless it is added to that set.
 */
export function userAnswer(user: StoredUser): User {
  const record = Object.fromEntries(Object.entries(user).filter(([key]) => !kept.has(key))) as unknown as User
  // The order matters: userRef replaces an empty display_name with the username, and
  // display_name_value still carries what is stored.
  return {
    ...record,
    ...userRef(user),
    display_name_value: user.display_name,
    is_auto_generated_avatar: user.avatar_file_id === null,
    '2fa_enabled': user.two_factor_secret !== null,
    orgs: db.orgMembers.where((member) => member.user_id === user.id).map((member) => member.org_id),
  }
}

/** The user with this name or e-mail address. */
export function findLogin(login: string): StoredUser | undefined {
  const wanted = login.trim().toLowerCase()
  // Both sides are lowered, so letter case does not matter, and deleted accounts are passed over.
  return db.users.first(
    ({ username, email, account }) =>
      !account.is_deleted && (username.toLowerCase() === wanted || email.toLowerCase() === wanted),
  )
}

interface NewUser {
  username: string
  email: string
  password: string | null
}

/**
 * Values in more are spread after the defaults and so override them. The password is taken out of
 * the arguments and stored only as a hash, or as null when there is none.
 */
export function createUser({
  username,
  email,
  password,
  ...more
}: NewUser & Partial<StoredUser>): StoredUser {
  if (!username.trim()) throw badRequest('A username is needed')
  if (!/^\S+@\S+$/.test(email)) throw badRequest('An e-mail address is needed')
  const user = db.users.insert({
    username: username.trim(),
    display_name: '',
    email: email.trim(),
    email_validated: false,
    email_notifications: true,
    email_newsletter: false,
    preferred_default_view: null,
    preferred_template_library_tag: null,
    locale: 'en',
    // What was announced before they came is no news to them.
    app_params: { release_notes_version_read: '10.0.0' },
    onboarded: [],
    was_invited: false,
    is_morvane_admin: false,
    is_morvane_super_admin: false,
    is_observer: false,
    can_create_projects: true,
    can_create_private_projects: true,
    can_create_organizations: true,
    can_autocomplete_invites: true,
    needs_terms_validation: false,
    system_message: null,
    socketio_token: secretKey(),
    avatar_file_id: null,
    two_factor_secret: null,
    two_factor_draft: null,
    api_keys: [],
    third_party_accounts: [],
    is_disabled: false,
    can_join_organizations: true,
    created_at: now(),
    last_access_at: null,
    account: {},
    ...more,
    password: password === null ? null : hashPassword(password),
  })
  // The roles are tied to the new id, so this has to follow the insert.
  addBuiltinRoles({ type: 'user', id: user.id })
  return user
}
