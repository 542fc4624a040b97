import { _ } from '@/app/common/translation'
import { ApiFailure, type HttpOptions, type OnFailure, type Send } from '@/services/apiTypes'
import type { Id } from '@/services/records'
import { Matchers, type PropertyFilters } from '@/store/matchers'
import { session } from '@/store/session'
import { mayBeDone, quietly } from './write'

export interface Creation<Made> {
  /** Says what is made, and where: with the same text, or the same form, it is another try. */
  of: string | object
  /** The records that it could be taken for. Without them there is to be one only, so even the first try looks. */
  known?: Iterable<{ id: Id }>
  /** What an earlier try has made, if it arrived. The records known before the first try, at `since`, aren't new. */
  find: (isNew: (record: { id: Id }) => boolean, since: number) => Promise<Made | undefined>
  /** Saves the form once more: it may have been filled in further since the earlier try. */
  update?: (made: Made) => Send
}

/** The `find` of most kinds: the new record of a list that has these values. */
export const foundIn =
  <Made extends { id: Id }>(list: Send, values: PropertyFilters<Made>): Creation<Made>['find'] =>
  async (isNew) => {
    const fits = (record: Made) =>
      Object.entries(values).every(([name, value]) =>
        // Servers drop outer blanks.
        Matchers.matchValue(record[name as keyof Made], typeof value === 'string' ? value.trim() : value),
      )
    return (await quietly<Made[]>(list)).find((record) => isNew(record) && fits(record))
  }

/** What may have been made, with the ids known before the first try, and its time. */
const inDoubt = new Map<string | object, [known: Set<Id>, since: number]>()
session.onEnd(() => inDoubt.clear())

/** A request as `write` and uploads take it, from one that answers a promise. */
const asSend = <Answer>(attempt: (options?: HttpOptions) => Promise<Answer>): Send =>
  ((done?: ((data: Answer) => void) | null, failed?: OnFailure, options?: HttpOptions) =>
    attempt(options).then((data) => {
      done?.(data)
      return { data }
    }, failed)) as Send

/**
 * Sends what creates something, for `write`. When no clear answer comes, it looks for the record. If that isn't there
 * either, the user hears that it may have been saved, and the next try looks again before it sends anything.
 */
export function sendOnce<Made>(send: Send, { of, known, find, update }: Creation<Made>): Send {
  return asSend(async (options) => {
    const doubt = inDoubt.get(of)
    const [ids, since] = doubt ?? [new Set(Array.from(known ?? [], ({ id }) => id)), Date.now()]
    const look = () => find(({ id }) => !ids.has(id), since)
    const end = (made: Made) => (inDoubt.delete(of), made)
    let earlier: Made | undefined
    try {
      if (doubt || !known) earlier = await look()
      if (!earlier) return end(await quietly<Made>(send, options))
      return end(update ? await quietly<Made>(update(earlier), options) : earlier)
    } catch (failure) {
      if (!mayBeDone(failure)) throw failure
      inDoubt.set(of, [ids, since])
      // That it is there says nothing about its update.
      const made = earlier ? undefined : await look().catch(() => undefined)
      if (made) return end(made)
      const error = _(
        'The server gave no clear answer, so this may have been saved. When you try again, that is checked first.',
      )
      throw new ApiFailure(0, { error })
    }
  })
}

/** Asks once more when the answer got lost. */
const insist = (attempt: () => Promise<unknown>): Promise<unknown> =>
  attempt().catch((failure) => {
    if (!mayBeDone(failure)) throw failure
    // What may not be done twice says nothing about the first time: that is for the `lookUp`.
    return attempt().catch(() => Promise.reject(failure as ApiFailure))
  })

/** Sends a choice that only concerns the user, such as a pin: it may be sent twice. */
export const sendAgain = (send: Send): Send => asSend((options) => insist(() => quietly(send, options)))

/**
 * Sends what removes something, for `write`. What is gone already counts as removed: a colleague was quicker, or an
 * earlier answer got lost. Then `answer` takes the place of the server's.
 */
export function sendRemoval(send: Send, answer: () => unknown = () => null): Send {
  return asSend((options) =>
    insist(() =>
      quietly(send, options).catch((failure: ApiFailure) => {
        if (failure.status === 404) return answer()
        throw failure
      }),
    ),
  )
}
