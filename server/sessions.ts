import { scryptSync, timingSafeEqual } from 'node:crypto'
import type { FastifyReply, FastifyRequest } from 'fastify'
import { db, now, secretKey, type StoredUser } from './db.ts'

export const sessionCookie = 'morvane_session'

const ONE_YEAR = 365 * 24 * 60 * 60

interface Session {
  userId: number
  /** Id of the administrator who acts as this user. */
  impersonatedBy?: number
}

/** Access tokens and the values of session cookies. */
const sessions = new Map<string, Session>()

const hash = (password: string, salt: string) => scryptSync(password, salt, 32, { N: 1024 })

export function hashPassword(password: string): string {
  const salt = secretKey()
  return `${salt}:${hash(password, salt).toString('base64url')}`
}

export function matchesHash(stored: string | null | undefined, password: string): boolean {
  if (!stored) return false
  const [salt, hashed] = stored.split(':')
  return timingSafeEqual(hash(password, salt), Buffer.from(hashed, 'base64url'))
}

export const isPassword = (user: StoredUser, password: string): boolean =>
  matchesHash(user.password, password)

export function openSession(user: StoredUser, impersonatedBy?: number): string {
  const token = secretKey()
  sessions.set(token, { userId: user.id, impersonatedBy })
  if (!impersonatedBy) user.last_access_at = user.account.last_login_at = now()
  return token
}

/** Opens a session that the browser keeps in a cookie. */
export function signInBrowser(reply: FastifyReply, user: StoredUser, impersonatedBy?: number): void {
  reply.setCookie(sessionCookie, openSession(user, impersonatedBy), {
    path: '/',
    httpOnly: true,
    sameSite: 'lax',
    // Without a password there is no other way back in, so this one outlasts the browser's session.
    maxAge: user.password === null && !impersonatedBy ? ONE_YEAR : undefined,
  })
}

const keyOf = (request: FastifyRequest): string | undefined =>
  request.headers.authorization?.match(/^Bearer (.+)$/)?.[1] ?? request.cookies[sessionCookie]

/** Whether somebody says who they are, even if that is no longer true. */
export const bringsToken = ({ headers }: FastifyRequest): boolean => headers.authorization !== undefined

/** Nobody goes on acting as another user after they have lost the right to. */
export function sessionOf(request: FastifyRequest): Session | undefined {
  const session = sessions.get(keyOf(request) ?? '')
  const actor = db.users.get(session?.impersonatedBy)
  return actor && !actor.is_morvane_super_admin ? undefined : session
}

export function userOf(request: FastifyRequest): StoredUser | null {
  const user = db.users.get(sessionOf(request)?.userId)
  return user && !user.is_disabled ? user : null
}

export function endSession(request: FastifyRequest): void {
  sessions.delete(keyOf(request) ?? '')
}

export function endSessionsOf(userId: number): void {
  for (const [key, session] of sessions) {
    if (session.userId === userId || session.impersonatedBy === userId) sessions.delete(key)
  }
}

export const endAllSessions = (): void => sessions.clear()
