import { session } from '@/store/session'
import {
  ApiFailure,
  type ApiRequest,
  type ApiResponse,
  type ApiService,
  type HttpOptions,
  type OnFailure,
  type Send,
} from './apiTypes'
import { fillPath, placeholders, toBody, toQuery, withTexts, type Values } from './encoding'
import type { Action } from './resources/resource'
import { Traffic } from './traffic'
import { readAnswer, transmit } from './transport'

declare module '@/app/registry' {
  interface Services {
    tarselServiceFactory: ServiceFactory
  }
}

/**
 * Makes the services of the server's resources and sends their requests. What surrounds a request (server
 * address, sign-in, loading bar, report of failures) is registered here by those who know it.
 */
export class ServiceFactory {
  /** Whether a cookie of the server may say who the user is. Where users sign in with a token, it must not. */
  usesCookies = true
  readonly traffic = new Traffic()
  private baseUrl = ''
  private defaults: HttpOptions = {}
  private readonly headers = new Map<string, string>()
  private globalErrorHandler: OnFailure = () => {}
  private unauthorizedHandler?: () => void
  private showLoading?: () => () => void
  private writeQuery = (query: string) => query

  /** The server's address, without a final slash; empty for the server that the page came from. */
  setBaseUrl(url: string): void {
    this.baseUrl = url
  }

  /** Options for all requests that don't set their own. */
  setDefaultHttpOptions(options: HttpOptions): void {
    this.defaults = options
  }

  /** Sends a header with every request to the server, and to no other host; without a value, no more. */
  setDefaultHeader(name: string, value?: string): void {
    if (value === undefined) this.headers.delete(name)
    else this.headers.set(name, value)
  }

  /** Hears every failure of a request that has no failure callback of its own. */
  registerGlobalErrorHandler(handler: OnFailure): void {
    this.globalErrorHandler = handler
  }

  /** Hears that the server no longer knows who the user is, before the caller of the request does. */
  registerUnauthorizedHandler(handler: () => void): void {
    this.unauthorizedHandler = handler
  }

  /** Tells the user of a failure as if its request had had no failure callback. */
  reportFailure(failure: ApiFailure): void {
    this.globalErrorHandler(failure)
  }

  /** `show` runs when a request begins that wants the loading bar; what it returns runs when it has ended. */
  registerLoadingBar(show: () => () => void): void {
    this.showLoading = show
  }

  /** `write` puts a query into the words that every server understands. */
  registerQueryWriter(write: (query: string) => string): void {
    this.writeQuery = write
  }

  make<Actions extends Record<string, Action>>(resource: string, actions: Actions): ApiService<Actions> {
    const members = Object.entries(actions).map(([name, action]) => [
      name,
      this.makeAction(`${resource}.${name}`, action),
    ])
    return Object.fromEntries(members) as ApiService<Actions>
  }

  /** A request to any address, for uploads to an address that a form was given. */
  request(address: string | (() => string), values: Values = {}): ApiRequest {
    const by =
      (method: string): Send =>
      (success, failure, options) => {
        // Answers to a session that has ended reach nobody.
        const answer = session.during(
          this.exchange(method, address, values, { ...this.defaults, ...options }),
        )
        // Apart from what is handed back, so that an error in a callback still surfaces.
        void answer.then(
          (response) => success?.(response.data as never, response as never),
          failure ?? this.globalErrorHandler,
        )
        const outcome = failure ? answer.catch(() => undefined) : answer
        outcome.catch(() => {}) // Nobody has to wait for it.
        return outcome as never
      }
    return { get: by('GET'), post: by('POST'), put: by('PUT'), delete: by('DELETE') }
  }

  private makeAction(name: string, { path, params, byName = [], queries = [], answersQuery }: Action) {
    const inPath = placeholders(path)
    const inRequest = [...params, ...byName].filter((param) => !inPath.includes(param))
    const url = (values: Values = {}) => `${this.baseUrl}/api/1.0${fillPath(path, values)}`
    const prepare = (values: Values = {}) => {
      if (import.meta.env.DEV) {
        const unknown = Object.keys(values).find((key) => !inPath.includes(key) && !inRequest.includes(key))
        if (unknown) throw new Error(`${name} takes no "${unknown}"`)
      }
      const sent = Object.fromEntries(inRequest.map((param) => [param, values[param]]))
      const asked = queries.filter((name) => values[name])
      for (const param of asked) sent[param] = withTexts(values[param], this.writeQuery)
      // On which day a moment falls depends on who asks.
      if (answersQuery || asked.length) sent.timezone = Intl.DateTimeFormat().resolvedOptions().timeZone
      return this.request(() => url(values), sent)
    }
    const call = (...values: Values[string][]) =>
      prepare(Object.fromEntries(params.map((param, index) => [param, values[index]])))
    return Object.assign(call, { prepare, url, __name__: name })
  }

  private async exchange(
    method: string,
    address: string | (() => string),
    values: Values,
    options: HttpOptions,
  ): Promise<ApiResponse> {
    const { ignoreLoadingBar, onProgress, patience = 120_000 } = options
    const loaded = ignoreLoadingBar ? undefined : this.showLoading?.()
    const ended = this.traffic.begin(method)
    const proof = this.headers.get('Authorization')
    const hasNetwork = globalThis.navigator?.onLine ?? true
    let ours = false
    try {
      const url = typeof address === 'string' ? address : address()
      ours = this.isOurs(url)
      const headers = new Headers(ours ? [...this.headers] : [])
      const body = method === 'GET' ? undefined : toBody(values)
      if (typeof body === 'string') headers.set('Content-Type', 'application/json')
      return readAnswer(
        await transmit({
          method,
          url: method === 'GET' ? url + toQuery(values) : url,
          headers,
          body,
          // A browser page is signed in by the server's cookie, the phone by its token.
          withCookies: ours && this.usesCookies && !headers.has('Authorization'),
          patience,
          onProgress,
        }),
      )
    } catch (cause) {
      const reason = cause instanceof ApiFailure ? cause : Object.assign(new ApiFailure(0), { cause })
      reason.isUnsent = !reason.status && !hasNetwork
      if (reason.status !== 401 || !ours) throw reason
      // A late answer to an earlier token says nothing about the present one.
      if (proof === this.headers.get('Authorization')) {
        this.setDefaultHeader('Authorization')
        this.unauthorizedHandler?.()
      }
      // What is public can still be read, as a guest.
      if (method !== 'GET' || !proof || this.headers.has('Authorization')) throw reason
      return await this.exchange(method, address, values, options).catch(() => Promise.reject(reason))
    } finally {
      ended()
      loaded?.()
    }
  }

  private isOurs(url: string): boolean {
    const page = globalThis.location?.href
    const target = new URL(url, page)
    const server = new URL(`${this.baseUrl}/`, page)
    return target.origin === server.origin && target.pathname.startsWith(server.pathname)
  }
}
