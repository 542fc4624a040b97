import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { resources } from '../src/services/resources/index.ts'
import type { Action, SentAs } from '../src/services/resources/resource.ts'
import { Call, type UploadedFile } from './call.ts'
import { now, type StoredUser } from './db.ts'
import { Refusal } from './refusal.ts'
import { bringsToken, userOf } from './sessions.ts'
import { inZone } from './vql/values.ts'

type Table = typeof resources
export type ActionName = { [Name in keyof Table]: `${Name}.${keyof Table[Name] & string}` }[keyof Table]

/** Answers that are no JSON. */
export class Redirect {
  constructor(readonly to: string) {}
}
export class Download {
  constructor(
    readonly name: string,
    readonly mimetype: string,
    readonly data: Buffer | string,
  ) {}
}

type Answer = unknown
interface Route {
  name: ActionName
  method: SentAs
  path: string
  open: boolean
  /** Whether it takes a form with files, and nothing else. Undefined: both. */
  takesForms?: boolean
  answer: (call: Call<StoredUser | null>) => Answer
}

const routes = new Map<string, Route>()

function actionOf(name: ActionName): Action {
  const [resource, action] = name.split('.') as [keyof Table, string]
  return (resources[resource] as Record<string, Action>)[action]
}

/** Two actions with the same pattern are one route, whatever they call their parameters. */
const keyOf = (method: SentAs, path: string) =>
  `${method === 'PAGE' ? 'GET' : method} ${path.replace(/:\w+/g, ':')}`

function add(name: ActionName, method: SentAs, open: boolean, answer: Route['answer']): void {
  const { path, sentAs } = actionOf(name)
  const key = keyOf(method, path)
  if (routes.has(key)) throw new Error(`${key} is answered twice, also by ${name}`)
  if (sentAs.length && !sentAs.includes(method)) throw new Error(`${name} is never sent as ${method}`)
  const takesForms = sentAs.includes('PUT') && sentAs.includes('POST') ? method === 'POST' : undefined
  routes.set(key, { name, method, path, open, takesForms, answer })
}

/**
 * Answers an action of the client's resource table, for signed-in users:
 *
 *     route('cards.get_card', 'GET', (call) => cardAnswer(db.cards.need(call.value('card_id')), call.user))
 *
 * - `call` reads the parameters of path, query and body by name: `text`, `number`, `flag`, `ids`, `object`,
 *   `given(...)` for partial updates; `call.page(list)` gives one page and names the next; `call.files` uploads.
 * - What is returned is the JSON answer. `throw new Refusal(403, 'text')` answers `{error}`; so do
 *   `badRequest`, `forbidden` and `db.cards.need(id)` (404).
 * - `demand(call.user, project, 'card', 'EDIT', card.id)` (rights.ts) refuses who may not.
 * - `push.toRoom(project, 'card_updated', [card.id, 'title'], call.sid)` (push.ts) tells the others;
 *   `push.toUser(userId, event, data)` tells one person everywhere.
 * - `startJob(call.user, finish)` (jobs.ts) gives the `{async_id}` of a long job.
 * - `openRoute` is the same for visitors, too: `call.user` may be null.
 *
 * A file that holds routes is imported by resources.ts. Cards, groups, card types, fields and streams are in cards/,
 * which also gives their answers to the others: see cards/answers.ts.
 */
export function route(name: ActionName, method: SentAs, answer: (call: Call) => Answer): void {
  add(name, method, false, answer as Route['answer'])
}

export function openRoute(
  name: ActionName,
  method: SentAs,
  answer: (call: Call<StoredUser | null>) => Answer,
): void {
  add(name, method, true, answer)
}

async function uploads(request: FastifyRequest): Promise<UploadedFile[]> {
  if (!request.isMultipart()) return []
  const files: UploadedFile[] = []
  const fields: Record<string, unknown> = {}
  let isTooLarge = false
  for await (const part of request.parts()) {
    if (part.type === 'file') {
      files.push({
        field: part.fieldname,
        name: part.filename,
        mimetype: part.mimetype,
        data: await part.toBuffer(),
      })
      isTooLarge ||= part.file.truncated
    } else if (part.fieldname in fields) {
      fields[part.fieldname] = [fields[part.fieldname], part.value].flat()
    } else {
      fields[part.fieldname] = part.value
    }
  }
  // Only now: whoever is answered while still sending may take it for a broken connection.
  if (isTooLarge) throw new Refusal(413, 'request file too large')
  request.body = fields
  return files
}

function send(reply: FastifyReply, answer: Answer): FastifyReply {
  if (answer instanceof Redirect) return reply.redirect(answer.to)
  if (answer instanceof Download) {
    return reply
      .header('Content-Disposition', `attachment; filename*=UTF-8''${encodeURIComponent(answer.name)}`)
      .type(answer.mimetype)
      .send(answer.data)
  }
  return reply.type('application/json').send(JSON.stringify(answer ?? null))
}

/** Puts every route under "/api/1.0". */
export function mountRoutes(app: FastifyInstance): void {
  for (const { method, path, open, takesForms, answer } of routes.values()) {
    app.route({
      method: method === 'PAGE' ? 'GET' : method,
      url: `/api/1.0${path}`,
      handler: async (request, reply) => {
        const user = userOf(request)
        // A guest may read what is public. Whose token has run out must hear of it, or they would seem to be one.
        if (!user && (!open || bringsToken(request))) {
          // A download or a popup: the browser itself asks, and its cookie may have ended before the token.
          const isPage = request.method === 'GET' && request.headers.accept?.startsWith('text/html')
          if (isPage) return reply.redirect(`/login?next=${encodeURIComponent(request.url)}`)
          throw new Refusal(401, 'Please sign in')
        }
        if (takesForms === !request.isMultipart())
          throw new Refusal(415, 'Files come by POST, all else by PUT')
        if (user && request.method !== 'GET') user.account.last_activity_at = now()
        const call = new Call(user, request, reply, await uploads(request))
        return send(reply, await inZone(call.optionalText('timezone'), () => answer(call)))
      },
    })
  }
}

/** The routes that the client uses and nobody answers. */
export function missingRoutes(): string[] {
  const missing = new Map<string, string>()
  for (const [resource, actions] of Object.entries(resources) as [string, Record<string, Action>][]) {
    for (const [action, { path, sentAs }] of Object.entries(actions)) {
      for (const method of sentAs) {
        const key = keyOf(method, path)
        if (!routes.has(key)) missing.set(key, `${method} ${path}  (${resource}.${action})`)
      }
    }
  }
  return [...missing.values()].sort()
}
