import type { FastifyInstance } from 'fastify'
import { jobManners } from './jobs.ts'
import { findProject } from './projects/answers.ts'
import { push } from './push.ts'
import { Refusal } from './refusal.ts'
import { endSessionsOf, openSession } from './sessions.ts'
import { config } from './user/config.ts'
import { findLogin } from './user/users.ts'

/** What happens to the next requests whose address contains `path`. */
interface Rule {
  path: string
  method?: string
  /** How many requests it meets; for ever when left out. */
  times?: number
  /** Milliseconds. */
  delay?: number
  /** Refuses with this status… */
  status?: number
  /** …and this text. */
  error?: string
  /** Carries the request out, but then answers with this status instead; with 0 the answer breaks off. */
  loseAnswer?: number
  /** Laid over the answer's own keys. */
  answer?: Record<string, unknown>
}

const later = (delay: number) => new Promise((resolve) => setTimeout(resolve, delay))

const person = (name: string) => {
  const user = findLogin(name)
  if (!user) throw new Refusal(404, `There is nobody called ${name}`)
  return user
}

/**
 * For tests and for trying things out, outside of "/api/1.0" and never met by its own rules:
 *
 * - POST /test/rules: a `Rule`, or a list of them; DELETE ends them all
 * - POST /test/reset: fresh data, nobody signed in, no rules
 * - POST /test/token {user}: a new access token; DELETE revokes all of that user
 * - POST /test/push {project, event, data} or {user, event, data}: project by id or slug
 * - POST /test/sockets {drop: user or true, refuse: true or false, silence: true or false}
 * - POST /test/jobs {endsAtPoll, fails}: how jobs end that start from now on
 * - POST /test/config: keys of "/config" to change
 * - POST /test/project {project, …}: fields to change without telling anybody, such as `status`
 * - POST /test/user {user, …}: the same
 */
export function testControls(app: FastifyInstance, resetData: () => void): void {
  let rules: Rule[] = []
  const firstConfig = { ...config }
  const firstManners = { ...jobManners }

  app.addHook('onRequest', async (request) => {
    if (request.url.startsWith('/test/')) return
    const rule = rules.find(
      ({ path, method, times = 1 }) =>
        times > 0 && request.url.includes(path) && (!method || method === request.method),
    )
    if (!rule) return
    if (rule.times !== undefined) rule.times--
    if (rule.delay) await later(rule.delay)
    if (rule.status) throw new Refusal(rule.status, rule.error ?? 'Refused by a test')
    request.laidOver = rule.answer
    request.lostAs = rule.loseAnswer
  })
  app.addHook('onSend', async ({ lostAs }, reply, payload) => {
    if (lostAs === undefined) return payload
    // Not by closing the connection: a browser would send the request again by itself.
    reply.status(lostAs || 200)
    return '{"id":'
  })
  app.addHook('onSend', async (request, _reply, payload) =>
    request.laidOver && typeof payload === 'string'
      ? JSON.stringify({ ...(JSON.parse(payload) as object), ...request.laidOver })
      : payload,
  )

  app.post('/test/rules', ({ body }) => {
    rules.push(...[body as Rule | Rule[]].flat())
    return {}
  })
  app.delete('/test/rules', () => {
    rules = []
    return {}
  })

  app.post('/test/reset', () => {
    rules = []
    push.refusing = push.silent = false
    for (const key of Object.keys(config)) delete config[key]
    Object.assign(config, firstConfig)
    Object.assign(jobManners, firstManners)
    resetData()
    push.drop()
    return {}
  })

  app.post('/test/token', ({ body }) => ({ token: openSession(person((body as { user: string }).user)) }))
  app.delete('/test/token', ({ body }) => {
    endSessionsOf(person((body as { user: string }).user).id)
    return {}
  })

  app.post('/test/push', ({ body }) => {
    const { project, user, event, data } = body as Record<'project' | 'user' | 'event', string> & {
      data: unknown
    }
    if (user) push.toUser(person(user), event, data)
    else push.toRoom(findProject(project), event, data)
    return {}
  })

  app.post('/test/sockets', ({ body }) => {
    const { drop, refuse, silence } = body as { drop?: string | true; refuse?: boolean; silence?: boolean }
    if (refuse !== undefined) push.refusing = refuse
    if (silence !== undefined) push.silent = silence
    if (drop) push.drop(drop === true ? undefined : person(drop).id)
    return {}
  })

  app.post('/test/jobs', ({ body }) => Object.assign(jobManners, body))
  app.post('/test/config', ({ body }) => Object.assign(config, body))

  app.post('/test/project', ({ body }) => {
    const { project, ...changes } = body as { project: string }
    Object.assign(findProject(project), changes)
    return {}
  })
  app.post('/test/user', ({ body }) => {
    const { user, ...changes } = body as { user: string }
    Object.assign(person(user), changes)
    return {}
  })
}

declare module 'fastify' {
  interface FastifyRequest {
    laidOver?: Record<string, unknown>
    lostAs?: number
  }
}
