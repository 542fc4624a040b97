/**
 * How the client reaches an action: with requests of these methods, or as a PAGE that the browser opens
 * itself (a sign-in window, a download). Nothing for actions that only others use. Of those that are sent as PUT and
 * as POST, the POST is a form with files, and the PUT has none.
 */
export type SentAs = 'GET' | 'POST' | 'PUT' | 'DELETE' | 'PAGE'

/** One action of the server. `params` stand in the order of positional calls. */
export interface Action {
  path: `/${string}`
  params: readonly string[]
  /** Values that the server takes as well, given by name alone. */
  byName?: readonly string[]
  /** Those that hold a query for an answer now, not one to be saved. */
  queries?: readonly string[]
  /** The server itself holds the query that it answers. */
  answersQuery?: boolean
  sentAs: readonly SentAs[]
}

export type Resources = Record<string, Record<string, Action>>
