/*
 * Decides what an administrator may do to other accounts, and does it. Checks come first:
 * `planChange` throws on a refused wish and otherwise hands back a function that writes, and
 * `deleteAccounts` goes through its whole list before the first deletion. Both start with
 * `demandRank`. `createAccount` makes a bare user and sends the same wishes through `planChange`,
 * so creating and editing share one set of rules.
 */
import type { Params } from '../call.ts'
import { db, now, type StoredUser } from '../db.ts'
import { badRequest, Refusal } from '../refusal.ts'
import { checkedLogin, checkedPassword } from '../user/credentials.ts'
import { deleteUser, ownedAlone, signOut } from '../user/me.ts'
import { createUser } from '../user/users.ts'

const roles = ['observer', 'user', 'admin', 'superadmin']
const rights = [
  'can_join_organizations',
  'can_create_organizations',
  'can_create_projects',
  'can_create_private_projects',
] as const

/**
 * Super admins carry both admin flags, see `setRole`, so the stronger one is asked first; the
 * other order would call them plain admins.
 */
export function roleOf(
  user: Pick<StoredUser, 'is_morvane_super_admin' | 'is_morvane_admin' | 'is_observer'>,
) {
  if (user.is_morvane_super_admin) return 'superadmin'
  if (user.is_morvane_admin) return 'admin'
  return user.is_observer ? 'observer' : 'user'
}

/**
 * Deleted users keep their record, marked `is_deleted`; here they count as missing.
 */
export function accountOf(id: number): StoredUser {
  const user = db.users.need(id)
  if (user.account.is_deleted) throw new Refusal(404, 'There is no such user')
  return user
}

/** Otherwise an administrator could take over an account with more rights than their own. */
export function demandRank(admin: StoredUser, user: StoredUser): StoredUser {
  if (user.is_morvane_super_admin && !admin.is_morvane_super_admin) {
    throw badRequest('Only a super admin can change a super admin')
  }
  return user
}

function checkedRole(admin: StoredUser, role: string): string {
  if (!roles.includes(role)) throw badRequest(`There is no role called “${role}”`)
  if (role === 'superadmin' && !admin.is_morvane_super_admin) {
    throw badRequest('Only a super admin can make a super admin')
  }
  return role
}

/**
 * Writes nothing if the role stays the same. Memberships hold a copy of `is_observer`, which has
 * to follow the user's.
 */
function setRole(user: StoredUser, role: string): void {
  if (role === roleOf(user)) return
  user.is_observer = role === 'observer'
  user.is_morvane_super_admin = role === 'superadmin'
  user.is_morvane_admin = role === 'admin' || role === 'superadmin'
  for (const member of db.orgMembers.where(({ user_id }) => user_id === user.id)) {
    member.is_observer = user.is_observer
  }
}

function setDisabled(user: StoredUser, isDisabled: boolean): void {
  // Disabling a disabled user again must not move `disabled_at` or clear `is_auto_disabled`.
  if (isDisabled === user.is_disabled) return
  user.is_disabled = isDisabled
  Object.assign(user.account, { disabled_at: isDisabled ? now() : undefined, is_auto_disabled: false })
  if (isDisabled) signOut(user)
}

/** Refuses what can't be done, and answers the step that does the rest: many users change all, or none. */
export function planChange(admin: StoredUser, user: StoredUser, wishes: Params): () => void {
  demandRank(admin, user)
  // A username or address that stays the same isn't checked again; only a new one goes through
  // `checkedLogin`.
  const [username, email] = (['username', 'email'] as const).map((name) =>
    wishes.has(name) && wishes.text(name) !== user[name]
      ? checkedLogin(name, wishes.text(name), user)
      : user[name],
  )
  const role = wishes.has('role') ? checkedRole(admin, wishes.text('role')) : roleOf(user)
  const isDisabled = wishes.has('is_disabled') ? wishes.flag('is_disabled') : user.is_disabled
  // Compares with the present role, so administrators may still send their own unchanged role
  // along with other wishes.
  if (user === admin && (isDisabled || role !== roleOf(user))) {
    throw badRequest('You cannot disable your own account or change its role')
  }
  const textOf = (name: 'display_name' | 'system_message') =>
    wishes.has(name) ? wishes.optionalText(name) : user[name]
  const texts = {
    display_name: textOf('display_name') ?? '',
    system_message: textOf('system_message') || null,
  }

  return () => {
    // Has to run before `Object.assign` overwrites the old address, or the change would go
    // unnoticed.
    if (email !== user.email) user.email_validated = false
    Object.assign(user, { username, email }, texts)
    for (const right of rights) if (wishes.has(right)) user[right] = wishes.flag(right)
    if (wishes.has('must_reset_password_at_login')) {
      user.account.must_reset_password_at_login = wishes.flag('must_reset_password_at_login')
    }
    setRole(user, role)
    setDisabled(user, isDisabled)
  }
}

export function createAccount(admin: StoredUser, wishes: Params): StoredUser {
  // Asked before `createUser`, since `planChange` would refuse the role only once the user exists.
  if (wishes.has('role')) checkedRole(admin, wishes.text('role'))
  const password = wishes.optionalText('password')
  const user = createUser({
    username: checkedLogin('username', wishes.text('username')),
    email: checkedLogin('email', wishes.text('email')),
    password: password === null ? null : checkedPassword(password),
    account: { created_by: admin.id },
  })
  planChange(admin, user, wishes)()
  return user
}

export function deleteAccounts(admin: StoredUser, users: StoredUser[]): void {
  for (const user of users) {
    if (demandRank(admin, user) === admin) throw badRequest('You cannot delete your own account here')
    // Gets the whole list, because either of two owners may be deleted, but not both at once.
    if (ownedAlone(user, users).length) throw badRequest(`A team of ${user.username} would have no owner`)
  }
  users.forEach(deleteUser)
}
