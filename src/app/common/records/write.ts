import { services } from '@/app/registry'
import { ApiFailure, type HttpOptions, type OnFailure, type Send } from '@/services/apiTypes'
import { isEqual, StoreNotFoundError } from '@/store'
import { forgettable } from './forgettable'

/**
 * Runs in place of the alert after a write of a card came to nothing. There is no failure when nothing was sent:
 * nobody has saved the record yet.
 */
export type OnRefused = (failure?: ApiFailure) => void

export interface Write<Answer, Result = Answer> {
  /** The record whose id the request names, if that may be a temporary one. Then nothing is sent. */
  about?: { id: unknown; _temp?: boolean }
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
  if (!steps.about?._temp) return forgettable(perform(steps, turn))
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
  failure instanceof ApiFailure && (!failure.status || failure.status >= 500)

/** For the `lookUp` of changed settings: the record as it is read again, if it holds all `changes`. */
export async function ifChanged<R extends object>(
  reading: Promise<R>,
  changes: object,
): Promise<R | undefined> {
  const found = await reading
  return isEqual({ ...found, ...changes }, found) ? found : undefined
}

async function ask<Answer>({ send, options, lookUp }: Pick<Write<Answer>, 'send' | 'options' | 'lookUp'>) {
  try {
    return await quietly<Answer>(send, options)
  } catch (failure) {
    const found = mayBeDone(failure) ? await lookUp?.().catch(() => undefined) : undefined
    if (found === undefined) throw failure
    return found
  }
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
    const [sent] = await Promise.allSettled([ask({ send, options, lookUp }), after])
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
