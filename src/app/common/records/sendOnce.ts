import { _ } from '@/app/common/translation'
import { ApiFailure, type HttpOptions, type OnFailure, type Send } from '@/services/apiTypes'
import type { Id } from '@/services/records'
import { mayBeDone, quietly } from './write'

export interface Creation<Made> {
  /** What the user fills in. With the same object, it is another try. */
  of: object
  /** The records that it could be taken for. */
  known: () => Id[]
  /** What an earlier try has made, if it arrived; the `known` are those from before the first try, at `since`. */
  find: (known: Id[], since: number) => Promise<Made | undefined>
}

/** What may have been made, with the records known before the first try, and its time. */
const inDoubt = new WeakMap<object, [known: Id[], since: number]>()

/**
 * Sends what a form creates, for `write`. When no clear answer comes, it looks for the record. If that isn't there
 * either, the user hears that it may have been saved, and the next try looks again before it sends anything.
 */
export function sendOnce<Made>(send: Send, { of, known, find }: Creation<Made>): Send {
  async function attempt(options?: HttpOptions): Promise<Made> {
    const before = inDoubt.get(of)
    const start: [Id[], number] = before ?? [known(), Date.now()]
    const end = (made: Made) => (inDoubt.delete(of), made)
    try {
      return end((before && (await find(...before))) ?? (await quietly<Made>(send, options)))
    } catch (failure) {
      if (!mayBeDone(failure)) throw failure
      inDoubt.set(of, start)
      const made = await find(...start).catch(() => undefined)
      if (made) return end(made)
      const error = _(
        'The server gave no clear answer, so this may have been saved. When you try again, that is checked first.',
      )
      throw new ApiFailure(0, { error })
    }
  }
  const sendWith = (done: (made: Made) => void, failed: OnFailure, options?: HttpOptions) =>
    void attempt(options).then(done, failed)
  return sendWith as Send
}
