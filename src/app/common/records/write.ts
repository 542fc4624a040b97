import { services } from '@/app/registry'
import { ApiFailure, type HttpOptions, type OnFailure, type Send } from '@/services/apiTypes'
import { isClosed, isEqual, Matchers, StoreNotFoundError } from '@/store'
import { forgettable } from './forgettable'
import { makeTurns } from './makeTurns'
import { countAsWriting } from './underWay'

/**
 * Runs in place of the alert after a write of a card came to nothing. There is no failure when nothing was sent:
 * nobody has saved the record yet.
 */
export type OnRefused = (failure?: ApiFailure) => void

export interface Write<Answer, Result = Answer> {
  /** The record whose id the request names, if that may be a temporary one. Then nothing is sent. */
  about?: { id: unknown; _temp?: boolean }
  /** What the answer takes the place of. Several such writes are sent one after the other. */
  replaces?: object
  /** Shows the change before the server knows of it. What it answers takes the change back. */
  change?: () => (() => void) | undefined
  /** The request, not yet sent: `cardsService.pin(id).post`. */
  send: Send
  options?: HttpOptions
  /** Looks for what was done when the answer got lost. It takes the place of the answer; nothing means a failure. */
  lookUp?: () => Promise<Answer | undefined>
  /** Puts the answer into the stores, and makes of it what `done` gets. */
  save?: (answer: Answer) => Result
  done?: (result: Result) => void
  failed?: OnRefused
  /** Tells the user in other words than the standard alert. */
  alert?: OnFailure
}

export interface Turn {
  /** The write whose answer is to be stored before this one's. */
  after?: Promise<unknown>
  /** Runs when the stores are in step, before the caller hears of it. */
  release?: () => void
}

/**
 * The way of every write. Actions answer its promise:
 *
 *     projectActions.update(project, { title }).then(close, restore)
 *
 * A refused change is taken back. The user hears of it, by the standard alert or by the write's own `alert`, and then
 * the promise is rejected: the caller only puts its screen in order. Nobody has to wait for the promise.
 *
 * Only `cardActions` take callbacks, as their writes wait for each other or for the connection. There `failed` runs in
 * place of the alert.
 */
export function write<Answer = unknown, Result = Answer>(
  steps: Write<Answer, Result>,
  turn: Turn = {},
): Promise<Result> {
  if (!steps.about?._temp) return forgettable(inTurn(steps, turn))
  turn.release?.()
  steps.failed?.()
  return forgettable(Promise.reject(new StoreNotFoundError('The record has not been saved yet')))
}

/** For a `failed` that only puts its screen in order: the user gets the standard alert, too. */
export const alerting =
  (after?: OnRefused): OnRefused =>
  (failure) => {
    if (failure) services.tarselServiceFactory.reportFailure(failure)
    after?.(failure)
  }

/** Answers the same promise. If the load fails, the user gets the standard alert. */
export function alerted<Answer>(loading: Promise<Answer>): Promise<Answer> {
  loading.catch(alerting())
  return loading
}

/** The promise of a write of a card, which takes callbacks. It is rejected once the user has heard of a refusal. */
export const promised = <Result = void>(
  start: (done: (result: Result) => void, failed: OnRefused) => void,
): Promise<Result> =>
  forgettable(
    new Promise((resolve, reject) =>
      start(
        resolve,
        alerting((failure) => reject(failure ?? new StoreNotFoundError('The record has not been saved yet'))),
      ),
    ),
  )

/** Sends a request whose failure the user hears of in another way, or not at all. */
export const quietly = <Answer>(send: Send, options?: HttpOptions): Promise<Answer> =>
  new Promise((resolve, reject) => send<Answer>(resolve, reject, options))

/** The server may have done what was asked: nothing came back, or the word of one that got into trouble. */
export const mayBeDone = (failure: unknown): boolean =>
  failure instanceof ApiFailure && !failure.isUnsent && (!failure.status || failure.status >= 500)

/** Whether a record has all changes. What is new in a list of them has got an id from the server, and perhaps more. */
export function holds(record: object, changes: object): boolean {
  const isObject = (item: unknown) => typeof item === 'object' && item !== null
  return Object.entries(changes).every(([name, value]: [string, unknown]) => {
    const held = (record as Record<string, unknown>)[name]
    if (value === undefined) return true
    if (typeof value === 'function') return Matchers.matchValue(held, value)
    // Servers drop outer blanks.
    if (typeof value === 'string') return [value, value.trim()].includes(held as string)
    // A request leaves out what is undefined.
    if (!Array.isArray(value) || !Array.isArray(held) || !value.every(isObject))
      return isEqual(held, JSON.parse(JSON.stringify(value)))
    return (
      held.length === value.length && value.every((item, at) => isObject(held[at]) && holds(held[at], item))
    )
  })
}

/** Matches options to which the server may have added others. */
export const atLeast =
  (options?: object | null) =>
  (held: unknown): boolean =>
    isEqual({ ...(held as object), ...options }, held ?? {})

/**
 * The `lookUp` of changed settings: what `read` answers now, if it has all `changes`. Of a list, it is the record with
 * the `id` among them. `settingsOf` puts a record into the words of the request.
 */
export const ifChanged =
  <R extends object>(read: Send, changes: object, settingsOf: (record: R) => object = (record) => record) =>
  async (): Promise<R | undefined> =>
    ([await quietly<R | R[]>(read)].flat() as R[]).find((found) => holds(settingsOf(found), changes))

/**
 * The `lookUp` of a change that may be made twice: it is, when nothing shows that it has been made. The server may hold
 * it in another form than it was sent in.
 */
export const orAgain =
  <Answer>(look: () => Promise<Answer | undefined>, send: Send) =>
  async (): Promise<Answer> =>
    (await look().catch(() => undefined)) ?? quietly<Answer>(send)

/** The `lookUp` of a removal that the server refuses to do twice: `answer`, if the list lacks the record now. */
export const ifGone =
  <Listed, Answer = null>(list: Send, isIt: (listed: Listed) => boolean, answer: Answer | null = null) =>
  async (): Promise<Answer | null | undefined> =>
    (await quietly<Listed[]>(list)).some(isIt) ? undefined : answer

const isClosedTo = (place: Send): Promise<boolean> =>
  quietly(place).then(
    () => false,
    (failure: ApiFailure) => isClosed(failure),
  )

/** The same for who leaves a place, and may then no longer read it. Not every member may read the list of them. */
export const ifLeft =
  <Member>(place: Send, members: Send, isOwn: (member: Member) => boolean) =>
  (): Promise<null | undefined> =>
    ifGone(members, isOwn)().catch(async () => ((await isClosedTo(place)) ? null : undefined))

/** Only what has been sent again is refused like this. A look that fails says nothing. */
function hearRefusal(failure: ApiFailure): undefined {
  if (failure.status === 400) throw failure
}

export async function sendOrLookUp<Answer>({
  send,
  options,
  lookUp,
}: Pick<Write<Answer>, 'send' | 'options' | 'lookUp'>): Promise<Answer> {
  try {
    return await quietly<Answer>(send, options)
  } catch (failure) {
    const found = mayBeDone(failure) ? await lookUp?.().catch(hearRefusal) : undefined
    if (found === undefined) throw failure
    return found
  }
}

/** Nobody could tell which of two answers is the newer one. */
const turnsOf = new WeakMap<object, ReturnType<typeof makeTurns>>()

function inTurn<Answer, Result>(steps: Write<Answer, Result>, turn: Turn): Promise<Result> {
  const { replaces } = steps
  if (!replaces) return perform(steps, turn)
  const wait = turnsOf.get(replaces) ?? makeTurns()
  turnsOf.set(replaces, wait)
  let begin = () => {}
  countAsWriting(new Promise<void>((resolve) => (begin = resolve)))
  return wait(() => {
    begin()
    return perform(steps, turn)
  })
}

async function perform<Answer, Result>(
  { change, send, options, lookUp, save, done, failed, alert }: Write<Answer, Result>,
  { after, release }: Turn,
): Promise<Result> {
  const tell = failed ?? alert ?? alerting()
  let result: Result
  let refusal: ApiFailure | undefined
  try {
    const undo = change?.()
    const [sent] = await Promise.allSettled([sendOrLookUp({ send, options, lookUp }), after])
    if (sent.status === 'rejected') {
      refusal = sent.reason as ApiFailure
      undo?.()
      throw refusal
    }
    result = save ? save(sent.value) : (sent.value as unknown as Result)
  } finally {
    release?.()
    if (refusal) tell(refusal)
  }
  done?.(result)
  return result
}
