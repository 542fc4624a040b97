/*
 * Adds a Google entry to the signed-in user's linked accounts and redirects onward; visitors
 * without a session go to sign in first and return here.
 */
import type { FastifyInstance } from 'fastify'
import { nextAddress } from '../origins.ts'
import { userOf } from '../sessions.ts'

/** The provider is not asked: it counts as having agreed. */
export function linkAccountPage(app: FastifyInstance): void {
  app.get('/login/google', (request, reply) => {
    const user = userOf(request)
    if (!user) return reply.redirect(`/login?next=${encodeURIComponent(request.url)}`)
    // A second visit adds no duplicate entry.
    if (!user.third_party_accounts.some(({ provider }) => provider === 'google')) {
      user.third_party_accounts.push({ provider: 'google', name: `Google (${user.email})` })
    }
    return reply.redirect(nextAddress(request) ?? '/#/account#third-party-accounts')
  })
}
