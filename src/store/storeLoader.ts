import type { RecordStore } from './recordStore'
import { session } from './session'
import { SharedRequests } from './sharedRequests'
import type { AnyStore } from './store'
import { StoreRegistry } from './storeRegistry'

/** What loaders read of a server answer. */
export interface LoadResponse {
  data: unknown
  headers: (name: string) => string | null
}

/** What to ask for after this page of a list; null after the last. */
export const nextPageOf = ({ headers }: Pick<LoadResponse, 'headers'>): string | null =>
  headers('X-Morvane-NextPage')

/** An action of the server, as the services of its resources offer them. */
export interface LoadAction<Params> {
  readonly __name__: string
  prepare(params: Params): {
    get(
      success: (data: unknown, response: LoadResponse) => void,
      failure: (failure: LoadFailure) => void,
      options: { ignoreLoadingBar: boolean },
    ): unknown
  }
}

export interface LoadFailure extends Error {
  status: number
  data: { error?: string }
}

/** Another try may succeed: nothing came back, or the server is in trouble. */
export const isPassing = ({ status }: Pick<LoadFailure, 'status'>): boolean =>
  !status || status === 429 || status >= 500

/** The user may not have it, or it is gone. */
export const isClosed = ({ status }: Pick<LoadFailure, 'status'>): boolean => status === 403 || status === 404

export type RecordOf<S> = S extends RecordStore<infer R> ? R : never

/** Reads one record from the store, or the server. */
export type Access<R> = <Params>(id: unknown, action: LoadAction<Params>, params: Params) => Promise<R>

/** An operation that answers from the store when it can. Its `load` always asks the server. */
export type Getter<Args extends unknown[], Result> = ((...args: Args) => Result) & {
  load: (...args: Args) => Result
}

/**
 * Fills a store from the server. Every operation answers a promise, which may as well be forgotten. What was asked
 * before a sign-out is never answered.
 */
export class StoreLoader<S extends AnyStore> {
  /** Field of a list answer that holds the records, if they are not the answer itself. */
  remoteServiceDataProperty?: string
  private ofSession = { number: session.number, requests: new SharedRequests<LoadResponse>() }

  constructor(readonly store: S) {}

  /** A loader of the same class for another store, such as a view. */
  newInstance(store: S): this {
    return new (this.constructor as new (store: S) => this)(store)
  }

  // What loaders may replace, mostly to put what an answer brings along into other stores first

  _processObject(record: RecordOf<S>): RecordOf<S> {
    return record
  }

  _processLoadResponse(record: RecordOf<S>): RecordOf<S> | Promise<RecordOf<S>> {
    return this.store.upsert(this._processObject(record)) as RecordOf<S>
  }

  _processLoadManyResponse(records: RecordOf<S>[]): RecordOf<S>[] | Promise<RecordOf<S>[]> {
    return this.store.upsertMany(records.map((record) => this._processObject(record))) as RecordOf<S>[]
  }

  // What loaders are made of

  /** Runs `step` when the answers that are on their way now have been stored; not at all if there are none. */
  afterAnswers(step: () => void): void {
    const pending = this.requests.pending()
    if (pending.length) void Promise.allSettled(pending).then(() => setTimeout(session.guard(step)))
  }

  /** One GET. Who asks the same while it runs shares the answer, unless there has been news since it left. */
  _request<Params>(action: LoadAction<Params>, params: Params): Promise<LoadResponse> {
    const signature = action.__name__ + JSON.stringify(params ?? {})
    return this.requests.ask(signature, () => session.during(send(action, params)))
  }

  /** Loads one record. */
  _load<Params>(action: LoadAction<Params>, params: Params): Promise<RecordOf<S>> {
    return silently(async () => {
      const { data } = await this._request(action, params)
      return this._processLoadResponse(data as RecordOf<S>)
    })
  }

  /** Loads a list. */
  _loadMany<Params>(action: LoadAction<Params>, params: Params): Promise<RecordOf<S>[]> {
    return silently(async () => this.storeMany(await this._request(action, params)))
  }

  /** Loads a list of several pages, each stored when it arrives; answers the records of all. */
  _loadPages<Params extends object>(action: LoadAction<Params>, params: Params): Promise<RecordOf<S>[]> {
    return silently(async () => {
      const all: RecordOf<S>[] = []
      for await (const records of this._pages(action, params)) all.push(...records)
      return all
    })
  }

  /** The same page by page: the next one is asked for when it is wanted. */
  async *_pages<Params extends object>(
    action: LoadAction<Params>,
    params: Params,
  ): AsyncGenerator<RecordOf<S>[], void> {
    for (let page: string | number | null = 1; page;) {
      const response: LoadResponse = await this._request(action, { ...params, page })
      yield await this.storeMany(response)
      page = nextPageOf(response)
    }
  }

  /** The record of this id from memory, else from the server. */
  _getOrLoad<Params>(id: unknown, action: LoadAction<Params>, params: Params): Promise<RecordOf<S>> {
    const record = this.store.tryGet(id) as RecordOf<S> | null
    return record ? Promise.resolve(record) : this._load(action, params)
  }

  /** Makes an operation, and its `load`, of how one record is asked for. */
  _getter<Args extends unknown[], Result>(
    ask: (access: Access<RecordOf<S>>, ...args: Args) => Result,
  ): Getter<Args, Result> {
    return Object.assign((...args: Args) => ask((...request) => this._getOrLoad(...request), ...args), {
      load: (...args: Args) => ask((_id, ...request) => this._load(...request), ...args),
    })
  }

  /** Those of an ended session are never answered. */
  private get requests(): SharedRequests<LoadResponse> {
    const { number } = session
    if (this.ofSession.number !== number) this.ofSession = { number, requests: new SharedRequests() }
    return this.ofSession.requests
  }

  private storeMany({ data }: LoadResponse): RecordOf<S>[] | Promise<RecordOf<S>[]> {
    const property = this.remoteServiceDataProperty
    return this._processLoadManyResponse(
      (property ? (data as Record<string, unknown>)[property] : data) as RecordOf<S>[],
    )
  }
}

async function send<Params>(action: LoadAction<Params>, params: Params): Promise<LoadResponse> {
  const response = await new Promise<LoadResponse>((resolve, reject) => {
    action.prepare(params).get((_, response) => resolve(response), reject, { ignoreLoadingBar: false })
  })
  // A saved copy that is read later would take the place of this answer, or of what it spreads into other stores.
  await StoreRegistry.whenRestored()
  return response
}

/** Starts a load whose failure is told to those who wait for it, and to nobody else. Faults of ours are reported. */
export function silently<Result>(load: () => Promise<Result>): Promise<Result> {
  const answer = load()
  answer.catch((failure: object) => {
    // Failed requests have a status.
    if (!('status' in failure)) console.error(failure)
  })
  return answer
}
