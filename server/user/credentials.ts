/*
 * Checks typed names, addresses and passwords, and returns the accepted value or throws a bad
 * request, so callers can use the result directly in an assignment.
 */
import type { StoredUser } from '../db.ts'
import { badRequest } from '../refusal.ts'
import { findLogin } from './users.ts'

/** A name or address that nobody has, except perhaps this user. */
export function checkedLogin(name: 'username' | 'email', typed: string, user?: StoredUser): string {
  const value = typed.trim()
  // Neither kind may contain white space. An address needs exactly one “@” with something on both
  // sides, and a username has none, so the two can't be confused.
  if (!(name === 'email' ? /^[^\s@]+@[^\s@]+$/ : /^[^\s@]+$/).test(value)) {
    throw badRequest(name === 'email' ? 'This is no e-mail address' : 'A username is one word, without “@”')
  }
  const holder = findLogin(value)
  // Users may send their own current name again: the holder is then the user passed in.
  if (holder && holder !== user) throw badRequest(`Somebody has this ${name} already`)
  return value
}

export function checkedPassword(password: string): string {
  if (password.length < 6) throw badRequest('A password has six characters or more')
  return password
}
