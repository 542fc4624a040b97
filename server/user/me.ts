/*
 * Serves the account of the signed-in user: profile, password, second factor, API keys, linked
 * accounts and deletion. The handlers change the stored user in place, and many answer with
 * userAnswer or the longer fullAnswer. Features that the configuration can switch off pass through
 * offeredIf first. Deletion has two parts: the route checks the password and ownedAlone, then
 * deleteUser does the work without asking again, so its callers must have checked before.
 */
import { db, secretKey, type StoredUser } from '../db.ts'
import { deleteWith } from '../deleteWith.ts'
import { storeFile } from '../files/files.ts'
import { demandPicture } from '../files/isPicture.ts'
import { deleteOrg } from '../organizations/organizations.ts'
import { ownedBy } from '../ownedBy.ts'
import { closeProject } from '../projects/create.ts'
import { push } from '../push.ts'
import { badRequest, forbidden } from '../refusal.ts'
import { Level } from '../rights.ts'
import { route } from '../routes.ts'
import { endSessionsOf, hashPassword, isPassword, sessionCookie } from '../sessions.ts'
import { config } from './config.ts'
import { checkedLogin, checkedPassword } from './credentials.ts'
import { isCode, newSecret, otpauthUrl } from './twoFactor.ts'
import { userAnswer, userRef } from './users.ts'

/**
 * A member row without a user_id is an invitation that nobody has accepted, so it does not count
 * as another person.
 */
const othersIn = (orgId: number, users: StoredUser[]) =>
  db.orgMembers.where(
    ({ org_id, user_id }) => org_id === orgId && user_id !== null && !users.some(({ id }) => id === user_id),
  )

/** Teams whose other members would be left without an owner, when the user goes with the rest of `leaving`. */
export const ownedAlone = (user: StoredUser, leaving = [user]) =>
  db.orgMembers.where(({ org_id, user_id, permission }) => {
    // If ada owns a team and jonas is a plain member, the team is listed; with a second owner, or
    // with nobody else in it, it is not. The user must be part of `leaving`, or they would count
    // as the owner who stays.
    if (user_id !== user.id || permission !== Level.owner) return false
    const others = othersIn(org_id, leaving)
    return others.length > 0 && !others.some((other) => other.permission === Level.owner)
  })

/**
 * can_be_deleted speaks of teams alone: the configuration may still forbid deletion. The password
 * is reported as present or not, without its hash.
 */
const fullAnswer = (user: StoredUser) => ({
  ...userAnswer(user),
  has_password: user.password !== null,
  can_be_deleted: ownedAlone(user).length === 0,
})

/** What the configuration hides in the application can't be asked for either. */
function offeredIf(isOffered: unknown): void {
  if (!isOffered) throw forbidden('This server does not allow that')
}

route('user.get_info', 'GET', ({ user }) => userAnswer(user))
route('user.get_full_info', 'GET', ({ user }) => fullAnswer(user))

route('user.update', 'POST', (call) => {
  const { user } = call
  // A field that was not sent takes its stored value, so the comparisons below see it as
  // unchanged.
  const [username, email] = (['username', 'email'] as const).map((name) =>
    call.has(name) ? checkedLogin(name, call.text(name), user) : user[name],
  )
  // A setting that is absent from the configuration counts as not read-only, since the negation of
  // undefined is true.
  if (username !== user.username) offeredIf(!config.readonly_username)
  if (email !== user.email) offeredIf(!config.readonly_email)
  const locale = call.optionalText('locale') ?? user.locale
  const picture = call.files.find(({ field }) => field === 'avatar')
  // The picture is examined before the first assignment, so that a refused one leaves the whole
  // profile as it was.
  if (picture) demandPicture(picture)

  // This has to come before the assignment below, after which the two addresses would be equal and
  // the new one would keep the old one's validation.
  if (email !== user.email) user.email_validated = false
  Object.assign(user, { username, email, locale })
  // A display name that is sent as null becomes an empty string, while one that is not sent stays.
  if (call.has('display_name')) user.display_name = call.optionalText('display_name') ?? ''
  Object.assign(
    user,
    call.given('preferred_default_view', 'preferred_template_library_tag'),
    call.has('email_newsletter') && { email_newsletter: call.flag('email_newsletter') },
    call.has('email_notifications') && { email_notifications: call.flag('email_notifications') },
  )
  if (call.flag('clear_avatar')) user.avatar_file_id = null
  // Storing comes after clearing, so a request with both ends up with the new picture.
  if (picture) user.avatar_file_id = storeFile(picture, null).id
  return fullAnswer(user)
})

route('user.update_user_password', 'POST', (call) => {
  offeredIf(config.user_can_reset_password)
  const { user } = call
  // Someone without a password sets a first one here and is not asked for an old one.
  if (user.password !== null && !isPassword(user, call.text('old_password'))) {
    throw forbidden('This is not your password')
  }
  user.password = hashPassword(checkedPassword(call.text('password')))
})

route('user.enable_two_factor_auth', 'POST', (call) => {
  offeredIf(config.enable_2fa)
  const { user } = call
  if (call.optionalText('code') === null) {
    // The new secret waits as a draft, and two_factor_secret stays as it is until a code proves
    // that the user's device has the draft. Asking again replaces the draft, so codes from the
    // earlier one no longer confirm.
    user.two_factor_draft = newSecret()
    return { otpauth_url: otpauthUrl(user.email, user.two_factor_draft) }
  }
  if (!user.two_factor_draft || !isCode(user.two_factor_draft, call.text('code'))) {
    throw badRequest('This code is not right')
  }
  user.two_factor_secret = user.two_factor_draft
  user.two_factor_draft = null
  const recovery_code = secretKey()
  // Only a hash is kept, so this answer is the one chance to show the recovery code.
  user.two_factor_recovery = hashPassword(recovery_code)
  return { recovery_code }
})

route('user.disable_two_factor_auth', 'DELETE', ({ user }) => {
  user.two_factor_secret = null
  return userAnswer(user)
})

route('user.delete', 'DELETE', (call) => {
  offeredIf(config.user_can_delete_account)
  const { user } = call
  // A missing password is treated as an empty one and goes through the same comparison.
  if (user.password !== null && !isPassword(user, call.optionalText('password') ?? '')) {
    throw forbidden('This is not your password')
  }
  if (ownedAlone(user).length) throw forbidden('You are the only owner of a team')
  deleteUser(user)
  call.reply.clearCookie(sessionCookie, { path: '/' })
})

/** From all devices. */
export function signOut(user: StoredUser): void {
  endSessionsOf(user.id)
  push.toUser(user, 'logout')
}

/**
 * Ends the sessions, closes the user's own projects, deletes the teams in which nobody else is
 * left, and then removes what hangs on the user. The teams are found through the user's member
 * rows, so that loop has to run before deleteWith.
 */
export function deleteUser(user: StoredUser): void {
  signOut(user)
  for (const project of db.projects.where(ownedBy({ type: 'user', id: user.id }))) closeProject(project)
  const isTheirs = ({ user_id }: { user_id: number | null }) => user_id === user.id
  for (const { org_id } of db.orgMembers.where(isTheirs)) {
    // A team whose other rows are all unaccepted invitations counts as empty and is deleted too.
    if (!othersIn(org_id, [user]).length) deleteOrg(db.orgs.need(org_id))
  }
  deleteWith('users', new Set([user.id]))
  // Their name stays on what they wrote.
  user.is_disabled = user.account.is_deleted = true
}

route('user.logout_all_devices', 'POST', ({ user }) => signOut(user))

route('user.accept_terms', 'POST', ({ user }) => {
  user.needs_terms_validation = false
  return userAnswer(user)
})

route('user.mark_as_onboarded', 'POST', (call) => {
  // The set keeps a step from being listed twice: marking “a” again on [“a”, “b”] changes nothing.
  call.user.onboarded = [...new Set([...call.user.onboarded, call.text('step')])]
  return userAnswer(call.user)
})

route('user.dismiss_system_message', 'POST', ({ user }) => {
  user.system_message = null
})

route('user.mark_release_version_as_read', 'POST', (call) => {
  call.user.app_params.release_notes_version_read = call.text('version')
})

route('user.update_app_params', 'PUT', (call) => {
  const params = call.object('params')
  // With {a: 1, b: 2} stored and {b: 3} sent, merging gives {a: 1, b: 3}, and otherwise {b: 3} is
  // all that remains. The merge is shallow: a nested object is replaced whole.
  call.user.app_params = call.flag('merge') ? { ...call.user.app_params, ...params } : params
  return call.user.app_params
})

route('user.list_api_keys', 'GET', ({ user }) => user.api_keys.map((key) => ({ key })))
route('user.create_api_key', 'POST', ({ user }) => {
  // Keys are allowed unless the setting is present and true.
  offeredIf(!config.disable_user_api_keys)
  const key = secretKey()
  user.api_keys.push(key)
  return { key }
})

route('user.list_third_party_accounts', 'GET', ({ user }) => user.third_party_accounts)
route('user.remove_third_party_account', 'DELETE', (call) => {
  const { user } = call
  // A provider that is not linked leaves the list as it was, without an error.
  user.third_party_accounts = user.third_party_accounts.filter(
    ({ provider }) => provider !== call.text('provider'),
  )
})
route('third_party_account_providers.list_third_party_account_providers', 'GET', () => [
  { provider: 'google', login_url: '/login/google', login_label: 'Sign in with Google', icon: 'google' },
  { provider: 'ldap', login_url: null, login_label: 'Company directory', icon: 'building-o' },
])

/** People whom the user works with already. */
route('user.autocomplete_invites', 'GET', (call) => {
  const { user } = call
  const search = (call.optionalText('q') ?? '').toLowerCase()
  if (!user.can_autocomplete_invites || !search) return []
  const orgIds = new Set(userAnswer(user).orgs)
  // Somebody who shares two teams with the user has two member rows, and indexOf keeps the first.
  // The cut to ten comes after the search, or matches further down would be lost.
  return db.orgMembers
    .where(({ org_id, user_id }) => orgIds.has(org_id) && user_id !== null && user_id !== user.id)
    .map(({ user_id }) => db.users.need(user_id))
    .filter((known, index, all) => all.indexOf(known) === index)
    .map((known) => ({ name: userRef(known).display_name, email: known.email }))
    .filter(({ name, email }) => `${name} ${email}`.toLowerCase().includes(search))
    .slice(0, 10)
})

/** The mail's link counts as followed at once: there is no mail. */
route('user.send_email_validation', 'POST', ({ user }) => {
  user.email_validated = true
  push.toUser(user, 'email_validated')
})
