import type { FastifyReply, FastifyRequest } from 'fastify'
import type { StoredUser } from './db.ts'
import { badRequest } from './refusal.ts'

export interface UploadedFile {
  /** Name of the form's field. */
  field: string
  name: string
  mimetype: string
  data: Buffer
}

/** Text that looks like JSON but isn't meant so: queries may begin with a brace. */
const plainTexts = new Set([
  'filter',
  'filters',
  'q',
  'search',
  'title',
  'name',
  'message',
  'content',
  'subject',
  'body',
])

/** Lists, objects and yes/no values travel as JSON text in addresses and forms. */
function decoded(name: string, value: unknown): unknown {
  if (typeof value !== 'string' || plainTexts.has(name) || !/^([[{]|(true|false|null)$)/.test(value))
    return value
  try {
    return JSON.parse(value)
  } catch {
    return value
  }
}

/** What a request says: the parameters of its path, query and body by name, read as what they must be. */
export class Params {
  constructor(private readonly values: Record<string, unknown>) {}

  has(name: string): boolean {
    return this.values[name] !== undefined
  }

  /** As sent. */
  value(name: string): unknown {
    return this.values[name]
  }

  text(name: string): string {
    const value = this.values[name]
    if (typeof value === 'string') return value
    if (typeof value === 'number') return String(value)
    throw badRequest(`"${name}" must be a text`)
  }

  /** The sent "name" of a thing that must have one: blanks are none. */
  nameOf(thing: `A ${string}`): string {
    const name = this.text('name').trim()
    if (!name) throw badRequest(`${thing} needs a name`)
    return name
  }

  optionalText(name: string): string | null {
    return this.isEmpty(name) ? null : this.text(name)
  }

  number(name: string): number {
    const value = this.values[name]
    const number = typeof value === 'string' && value.trim() !== '' ? Number(value) : value
    if (typeof number === 'number' && Number.isFinite(number)) return number
    throw badRequest(`"${name}" must be a number`)
  }

  optionalNumber(name: string): number | null {
    return this.isEmpty(name) || this.values[name] === '' ? null : this.number(name)
  }

  flag(name: string): boolean {
    const value = this.values[name]
    return value === true || value === 'true' || value === 1 || value === '1'
  }

  /** A list of ids; a single id counts as a list of one, and nothing as an empty list. */
  ids(name: string): number[] {
    const value = this.values[name]
    if (value === null || value === undefined || value === '') return []
    return (Array.isArray(value) ? value : [value]).map((entry: unknown) => {
      const id = typeof entry === 'string' ? Number(entry) : entry
      if (typeof id !== 'number' || !Number.isInteger(id)) throw badRequest(`"${name}" must be a list of ids`)
      return id
    })
  }

  object(name: string): Record<string, unknown> {
    const value = this.values[name]
    if (typeof value === 'object' && value !== null && !Array.isArray(value)) {
      return value as Record<string, unknown>
    }
    throw badRequest(`"${name}" must be an object`)
  }

  list(name: string): unknown[] {
    const value = this.values[name]
    if (Array.isArray(value)) return value
    throw badRequest(`"${name}" must be a list`)
  }

  /** Those of the named parameters that were sent: for partial updates. */
  given<Name extends string>(...names: Name[]): Partial<Record<Name, unknown>> {
    return Object.fromEntries(
      names.filter((name) => this.has(name)).map((name) => [name, this.values[name]]),
    ) as Partial<Record<Name, unknown>>
  }

  private isEmpty(name: string): boolean {
    return this.values[name] === undefined || this.values[name] === null
  }
}

/** One request to an action, by a signed-in user (or, on open routes, perhaps by a visitor: `user` null). */
export class Call<Person extends StoredUser | null = StoredUser> extends Params {
  /** The writer's push connection, which must not hear of its own change. */
  readonly sid: string | undefined

  constructor(
    readonly user: Person,
    readonly request: FastifyRequest,
    readonly reply: FastifyReply,
    readonly files: UploadedFile[],
  ) {
    const sources = [request.query, request.body, request.params] as (Record<string, unknown> | undefined)[]
    super(
      Object.fromEntries(
        sources.flatMap((source, index) =>
          Object.entries(source ?? {}).map(([name, value]) => [
            name,
            index === 1 && !request.isMultipart() ? value : decoded(name, value),
          ]),
        ),
      ),
    )
    const sid = request.headers['x-socketio-sid']
    this.sid = typeof sid === 'string' ? sid : undefined
  }

  /** The asked page of a list; the header names the next one while there is more. */
  page<Item>(items: Item[], { perPage = 500, limit = Infinity } = {}): Item[] {
    const size = Math.min(Math.max(this.optionalNumber('per_page') ?? perPage, 1), 1000)
    const page = Math.max(this.optionalNumber('page') ?? 1, 1)
    const end = Math.min(page * size, limit)
    if (end < Math.min(items.length, limit)) this.reply.header('X-Morvane-NextPage', page + 1)
    return items.slice((page - 1) * size, end)
  }
}
