/*
 * Lets a super administrator swap the browser's session for one of another user, and swap back.
 * The new session remembers the real person in `impersonatedBy`, which is the only thing the
 * cancel page goes by.
 */
import type { FastifyInstance, FastifyReply } from 'fastify'
import { log } from '../admin/log.ts'
import { db } from '../db.ts'
import { endSession, sessionOf, signInBrowser, userOf } from '../sessions.ts'
import { page } from './html.ts'
import { html, problemLine } from './signIn.ts'

const refuse = (reply: FastifyReply, status: number, problem: string) =>
  html(
    reply,
    status,
    page('Impersonation', `${problemLine(problem)}<p class="aside"><a href="/">Back to Morvane</a></p>`),
  )

/** Super administrators look at the application as somebody else, until they cancel. */
export function impersonationPages(app: FastifyInstance): void {
  app.get<{ Querystring: { user_id?: string } }>('/admin/impersonate', (request, reply) => {
    const administrator = userOf(request)
    if (!administrator) return reply.redirect(`/login?next=${encodeURIComponent(request.url)}`)
    if (!administrator.is_morvane_super_admin) return refuse(reply, 403, 'You are not allowed to do this.')
    const user = db.users.get(request.query.user_id)
    if (!user || user.is_disabled) return refuse(reply, 400, 'This user is disabled, or does not exist.')
    // Switching again while acting as somebody keeps the first identity: if A acts as B and moves
    // on to C, cancelling leads back to A, not to B. It has to be read before the session ends.
    const realId = sessionOf(request)?.impersonatedBy ?? administrator.id
    endSession(request)
    signInBrowser(reply, user, realId)
    log(`${db.users.need(realId).username} acts as ${user.username}`)
    return reply.redirect('/')
  })

  app.get('/admin/impersonate/cancel', (request, reply) => {
    // Asks for no admin flag, because the current user is the impersonated one.
    const administrator = db.users.get(sessionOf(request)?.impersonatedBy)
    if (!administrator) return refuse(reply, 400, 'You are not acting as anybody else.')
    endSession(request)
    signInBrowser(reply, administrator)
    return reply.redirect('/')
  })
}
