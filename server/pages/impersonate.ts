import type { FastifyInstance } from 'fastify'
import { db } from '../db.ts'
import { badRequest, forbidden } from '../refusal.ts'
import { endSession, sessionOf, signInBrowser, userOf } from '../sessions.ts'

/** Super administrators look at the application as somebody else, until they cancel. */
export function impersonationPages(app: FastifyInstance): void {
  app.get<{ Querystring: { user_id?: string } }>('/admin/impersonate', (request, reply) => {
    const administrator = userOf(request)
    if (!administrator?.is_morvane_super_admin) throw forbidden()
    const user = db.users.need(request.query.user_id)
    endSession(request)
    signInBrowser(reply, user, administrator.id)
    return reply.redirect('/')
  })

  app.get('/admin/impersonate/cancel', (request, reply) => {
    const administrator = db.users.get(sessionOf(request)?.impersonatedBy)
    if (!administrator) throw badRequest('You are yourself already')
    endSession(request)
    signInBrowser(reply, administrator)
    return reply.redirect('/')
  })
}
