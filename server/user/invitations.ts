import type { Params } from '../call.ts'
import { db, type StoredUser } from '../db.ts'
import { badRequest } from '../refusal.ts'
import { config } from './config.ts'
import { findLogin } from './users.ts'

/** The people whom a request invites: e-mail addresses, and names of users that exist. */
export function invitees(call: Params): string[] {
  const names = [call.value('email_or_usernames')]
    .flat()
    .flatMap((value) => (typeof value === 'string' ? value.split(',') : []))
    .map((name) => name.trim())
    .filter((name) => name !== '')
  if (!names.length) throw badRequest('Nobody was named')
  const limit = Number(config.max_invites_at_once ?? Infinity)
  if (names.length > limit) throw badRequest(`You can invite up to ${limit} people at once`)
  const unknown = names.find((name) => !name.includes('@') && !findLogin(name))
  if (unknown) throw badRequest(`There is no user called ${unknown}`)
  return names
}

/** Somebody new takes the places that were kept for their address. No e-mail leaves here that could prove it theirs. */
export function acceptInvitations(user: StoredUser): void {
  const isTheirs = ({ email }: { email: string | null }) => email?.toLowerCase() === user.email.toLowerCase()
  for (const invitation of [...db.orgMembers.where(isTheirs), ...db.projectMembers.where(isTheirs)]) {
    Object.assign(invitation, { user_id: user.id, email: null })
    user.was_invited = true
  }
}
