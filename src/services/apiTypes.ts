import type { Action, SentAs } from './resources/resource'

/** What a server answer tells. Header names are read in any case. */
export interface ApiResponse<Data = unknown> {
  data: Data
  status: number
  headers: (name: string) => string | null
}

/**
 * A request that did not succeed: refused by the server, which often says why in `data.error`, or without a
 * usable answer (status 0 when none came at all).
 */
export class ApiFailure extends Error implements ApiResponse<{ error?: string }> {
  /** The device had no network: the server can't have done what was asked. */
  isUnsent = false
  /** Nothing in the request was typed: a card was moved, for example. */
  isTextless = false

  constructor(
    readonly status: number,
    readonly data: { error?: string } = {},
    readonly headers: ApiResponse['headers'] = () => null,
  ) {
    super(data.error ?? (status ? `The server answered ${status}` : 'The server did not answer'))
  }
}

export type OnSuccess<Data> = (data: Data, response: ApiResponse<Data>) => void
export type OnFailure = (failure: ApiFailure) => void

export interface HttpOptions {
  /** False shows the page's loading bar while the request runs. */
  ignoreLoadingBar?: boolean
  /** Hears the sent part of an upload, in whole percent. */
  onProgress?: (percent: number) => void
  /** Milliseconds after which a request counts as failed; an upload has them again whenever it moves. */
  patience?: number
}

/**
 * Sends the request. Wait for the answer, or give callbacks:
 *
 *     const { data } = await cardsService.get_card(5).get<Card>()
 *     cardsService.get_card(5).get((card: Card) => …)
 *
 * A failure goes to the failure callback, when there is one; awaited requests then answer nothing. Otherwise
 * it goes to the global error handler, and who awaits the request gets it thrown.
 */
export interface Send {
  <Data = unknown>(success?: null, failure?: null, options?: HttpOptions): Promise<ApiResponse<Data>>
  <Data = unknown>(
    success: null | undefined,
    failure: OnFailure | null | undefined,
    options?: HttpOptions,
  ): Promise<ApiResponse<Data> | undefined>
  <Data = unknown>(
    success: OnSuccess<Data> | null | undefined,
    failure?: OnFailure | null,
    options?: HttpOptions,
  ): void
}

/** A prepared request, with the methods by which its action is sent. */
export type ApiRequest<Methods extends SentAs = 'GET' | 'POST' | 'PUT' | 'DELETE'> = {
  [Method in Exclude<Methods, 'PAGE'> as Lowercase<Method>]: Send
}

/** Anything JSON can say. Files, alone or in lists, make the request an upload. */
export type ApiValue = string | number | boolean | object | null | undefined

type Placeholders<Path extends string> = Path extends `${string}/:${infer Name}/${infer Rest}`
  ? Name | Placeholders<`/${Rest}`>
  : Path extends `${string}/:${infer Name}`
    ? Name
    : never

type ValueOf<Row extends Action, Name> = Name extends Placeholders<Row['path']> ? string | number : ApiValue

type PathValues<Row extends Action> = { [Name in Placeholders<Row['path']>]: string | number }

type NamedOnly<Row extends Action> = Row extends { byName: readonly (infer Name extends string)[] }
  ? Name
  : never

/** The names of all that an action takes besides the values of its path. */
export type SettingsOf<Row extends Action> = Exclude<
  Row['params'][number] | NamedOnly<Row>,
  Placeholders<Row['path']>
>

/** The values of an action by name: those of its path must be there. */
export type ApiValues<Row extends Action> = PathValues<Row> & { [Name in SettingsOf<Row>]?: ApiValue }

type Positional<Row extends Action, Names extends readonly string[]> = {
  [Index in keyof Names]?: ValueOf<Row, Names[Index]>
}

type OptionalWhenEmpty<Values> = object extends Values ? [values?: Values] : [values: Values]

/** One action of a service: `cardsService.get_card(5).get()`. */
export interface ApiAction<Row extends Action> {
  (...values: Positional<Row, Row['params']>): ApiRequest<Row['sentAs'][number]>
  prepare(...values: OptionalWhenEmpty<ApiValues<Row>>): ApiRequest<Row['sentAs'][number]>
  /** The whole address, without a query. */
  url(...values: OptionalWhenEmpty<PathValues<Row>>): string
  /** Unlike the name of any other action. */
  readonly __name__: string
}

export type ApiService<Actions extends Record<string, Action>> = {
  readonly [Name in keyof Actions]: ApiAction<Actions[Name]>
}
