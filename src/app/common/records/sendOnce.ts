import { _ } from '@/app/common/translation'
import { ApiFailure, type HttpOptions, type OnFailure, type Send } from '@/services/apiTypes'
import type { Id } from '@/services/records'
import { session } from '@/store/session'
import { neededOffline } from '../lazy/prefetch'
import { madeHere } from './madeHere'
import { holds, mayBeDone, quietly } from './write'

export interface Creation<Made> {
  /** The kind of the record, for `madeHere`. Absent where the answer names no record, or where `of` is a form. */
  makes?: string
  /** Tells it from others of its kind that can be under way at once. With the same text or form, it is another try. */
  of?: Id | object
  /** What was chosen besides, if the record doesn't show it. With other details, it isn't the same again. */
  details?: unknown
  /** The records that it could be taken for. Without them there is to be one only, so even the first try looks. */
  known?: Iterable<{ id: Id }>
  /**
   * What this try has made, if it arrived. It has all that was sent: what only has its name may be a colleague's. The
   * records known before the first try, at `since`, aren't new.
   */
  find: (isNew: (record: { id: Id }) => boolean, since: number) => Promise<Made | undefined>
  /** Where nothing tells whether it is that: asks the user whether to send it again, and rejects if not. */
  confirm?: (found: Made) => Promise<unknown>
  /** Where there is to be one only: changes the one that is there into what was sent. */
  update?: (made: Made) => Send
  /** Where the answer has another id than the record that is looked for. */
  idOf?: (made: Made) => Id
}

/**
 * The `find` of most kinds: the new record of a list that has these values. `settingsOf` puts a record into the words of
 * the request.
 */
export const foundIn =
  <Made extends { id: Id }>(
    list: Send,
    values: object,
    settingsOf: (record: Made) => object = (record) => record,
  ): Creation<Made>['find'] =>
  async (isNew) =>
    (await quietly<Made[]>(list)).find((record) => isNew(record) && holds(settingsOf(record), values))

/** A try whose answer was lost: it may have made something. */
interface LostTry extends Pick<Creation<unknown>, 'makes' | 'of' | 'details'> {
  /** The ids known before the first try, and its time. */
  known: Set<Id>
  since: number
  find?: Creation<unknown>['find']
}

const asking = neededOffline(() => import('./askToCreateAnother'))

const lostTries = new Set<LostTry>()
session.onEnd(() => lostTries.clear())

/** For a form that comes back after a reload: the next try looks first for what was made since the `first` one. */
export const mayHaveBeenSent = (form: object, first: { known: Id[]; since: number }): void =>
  void lostTries.add({ of: form, known: new Set(first.known), since: first.since })

/** A request as `write` and uploads take it, from one that answers a promise. */
export const asSend = <Answer>(attempt: (options?: HttpOptions) => Promise<Answer>): Send =>
  ((done?: ((data: Answer) => void) | null, failed?: OnFailure, options?: HttpOptions) =>
    attempt(options).then((data) => {
      done?.(data)
      return { data }
    }, failed)) as Send

/**
 * Sends what creates something, for `write`. When the answer was lost, it looks for the record. If there is none, the
 * user hears that it may have been saved, and the next try looks before it sends anything. What that finds is taken if
 * it is just what this try would make; else the user is asked whether to create another.
 */
export function sendOnce<Made>(send: Send, creation: Creation<Made>): Send {
  const { makes, of, details, known: held, find, confirm, update } = creation
  const { idOf = (made) => (made as { id?: Id } | null)?.id } = creation
  // What another request of this device has made isn't it, unless there is to be one only.
  const kind = held && makes
  return asSend(async (options) => {
    const tries = [...lostTries].filter((former) => former.makes === makes && former.of === of)
    const { known, since } = tries.at(0) ?? {
      known: new Set(Array.from(held ?? [], ({ id }) => id)),
      since: Date.now(),
    }
    const isNew = ({ id }: { id: Id }) => !known.has(id) && !(kind && madeHere.has(kind, id))
    const end = (made: Made) => {
      for (const former of tries) lostTries.delete(former)
      const id = idOf(made)
      if (kind && id) madeHere.add(kind, [id])
      return made
    }
    const findFormer = async () => {
      for (const former of tries.toReversed()) {
        const found = await former.find?.(isNew, since)
        if (found) return found as Made
      }
    }
    let isSent = false
    try {
      const isSame = !held || tries.some((former) => former.details === details)
      const made = isSame ? await find(isNew, since) : undefined
      const unsure = made ? confirm && made : await findFormer()
      if (unsure) {
        const ask = confirm ?? (await asking()).askToCreateAnother
        await ask(unsure)
        known.add(idOf(unsure)!)
      } else if (made) return end(update ? await quietly<Made>(update(made), options) : made)
      isSent = true
      return end(await quietly<Made>(send, options))
    } catch (failure) {
      if (!mayBeDone(failure)) throw failure
      if (isSent) {
        const lost = { makes, of, details, known, since, find }
        lostTries.add(lost)
        tries.push(lost)
        const made = confirm ? undefined : await find(isNew, since).catch(() => undefined)
        if (made) return end(made)
      }
      const error = _(
        'The server gave no clear answer, so this may have been saved. When you try again, that is checked first.',
      )
      throw new ApiFailure(0, { error })
    }
  })
}

/** Asks once more when the answer got lost. A refusal then counts only where it can't come from the first time. */
const insist = (attempt: () => Promise<unknown>, isRepeatable: boolean): Promise<unknown> =>
  attempt().catch((failure) => {
    if (!mayBeDone(failure)) throw failure
    return attempt().catch((second: ApiFailure) => {
      const isRefusal = !!second.status && !mayBeDone(second)
      throw isRepeatable && isRefusal ? second : failure
    })
  })

/** Sends what leaves things as they are when it is done twice, such as a pin. */
export const sendAgain = (send: Send): Send => asSend((options) => insist(() => quietly(send, options), true))

/**
 * Sends what removes something, for `write`. What is gone already counts as removed: a colleague was quicker, or an
 * earlier answer got lost. Then `answer` takes the place of the server's. Where servers say so in other words than 404,
 * `lookUp` finds out: see `ifGone`.
 */
export function sendRemoval(
  send: Send,
  answer: () => unknown = () => null,
  lookUp?: () => Promise<unknown>,
): Send {
  const remove = (options?: HttpOptions) =>
    quietly(send, options).catch((failure: ApiFailure) => {
      if (failure.status === 404) return answer()
      throw failure
    })
  return asSend((options) =>
    insist(() => remove(options), false).catch(async (failure: ApiFailure) => {
      const found = failure.isUnsent ? undefined : await lookUp?.().catch(() => undefined)
      if (found === undefined) throw failure
      return found
    }),
  )
}
