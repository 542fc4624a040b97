import type {
  RouteLocationNormalized,
  RouteLocationNormalizedGeneric,
  RouteRecordNormalized,
} from 'vue-router'

type Values = Record<string, unknown>

/** Values that a screen needs before it opens, by name. One may wait for another of the same route. */
export type Resolves = Record<
  string,
  (route: RouteLocationNormalized, other: <T>(name: string) => Promise<T>) => unknown
>

/** One stay on a screen. A new one means a new screen, also when the route is the same. */
interface Entry {
  number: number
  key: string
  values: Values
}

/** What a route says about its screen. Guards read it from the screen itself, not from those around it. */
export interface RouteFlags {
  /** Needs a signed-in user. */
  authenticate?: boolean
  ensureOnboarded?: boolean
  /** False: needs the server. */
  offline?: boolean
  /** Sets the colour of the page itself. */
  colorized?: boolean
  /** False: the screen stays, and reads the query itself, when only the query changes. */
  reloadOnSearch?: boolean
}

declare module 'vue-router' {
  interface RouteMeta extends RouteFlags {
    resolves?: Resolves
    entries?: Entry[]
  }
}

type Route = Pick<RouteLocationNormalizedGeneric, 'matched' | 'params' | 'query' | 'meta'>

export const flagsOf = (route: Pick<Route, 'matched'>): RouteFlags => route.matched.at(-1)?.meta ?? {}

/** What must change for the screen at this depth to be entered again. */
function keyOf({ matched, params, query }: Route, depth: number): string {
  const { path, meta } = matched[depth]
  const own = Object.entries(params).filter(([name]) => path.includes(`:${name}`))
  const isTarget = depth === matched.length - 1
  return JSON.stringify([path, own, isTarget && meta.reloadOnSearch !== false ? query : null])
}

let lastNumber = 0

async function resolveAll(record: RouteRecordNormalized, route: RouteLocationNormalized, outer: Values) {
  const { resolves = {} } = record.meta
  const begun: Record<string, Promise<unknown>> = {}
  const value = (name: string): Promise<unknown> => {
    const resolve = resolves[name]
    if (!resolve) return Promise.resolve(outer[name])
    return (begun[name] ??= Promise.resolve().then(() => resolve(route, value as never)))
  }
  const names = Object.keys(resolves)
  const values = await Promise.all(names.map(value))
  return Object.fromEntries(names.map((name, index) => [name, values[index]]))
}

/**
 * Enters the screens of a route: computes what they need, once for each stay. Screens that stay open around
 * the new one, and what they were given, are kept, unless `again` is set.
 */
export async function enter(to: RouteLocationNormalized, from: Route, again = false): Promise<void> {
  const entries: Entry[] = []
  let values: Values = {}
  for (const [depth, record] of to.matched.entries()) {
    const key = keyOf(to, depth)
    const held = from.meta.entries?.[depth]
    const stays =
      !again && held?.key === key && entries.every((entry, above) => entry === from.meta.entries?.[above])
    const entry = stays ? held : { number: ++lastNumber, key, values: await resolveAll(record, to, values) }
    entries.push(entry)
    values = { ...values, ...entry.values }
  }
  to.meta.entries = entries
}

/** The props of a screen that takes some of the values resolved for its route. */
export const resolved =
  (...names: string[]) =>
  ({ meta }: Pick<Route, 'meta'>): Values => {
    const values = Object.fromEntries((meta.entries ?? []).flatMap((entry) => Object.entries(entry.values)))
    return Object.fromEntries(names.map((name) => [name, values[name]]))
  }
