import type { ApiFailure, ApiResponse } from '@/services/apiTypes'
import type { RecordStore, StoredRecord, StoreLock } from '@/store'

/** Runs after a write came to nothing. There is no failure when nothing was sent: nobody has saved the record yet. */
export type OnRefused = (failure?: ApiFailure) => void

export interface RecordWrite<R, Answer> {
  /** Shows the change before the server knows of it. The answer takes it back. */
  change?: (record: R) => () => void
  send: (record: R) => Promise<ApiResponse<Answer>>
  /** Puts the answer into the store, unless the store has let go of the record meanwhile. */
  save: (answer: Answer, record: R) => void
  done?: (record: R, answer: Answer) => void
  failed?: OnRefused
}

type Writable = StoredRecord & { _temp?: boolean }

/** Of the writes that share a lock, the one sent last. */
const latest = new WeakMap<StoreLock, Promise<unknown>>()

/**
 * Writes a record that nobody else writes meanwhile. Writes that waited for the same lock are sent together, and
 * their answers are stored in the order in which they were sent.
 */
export function writeRecord<R extends Writable, Answer>(
  store: RecordStore<R>,
  record: R,
  write: RecordWrite<R, Answer>,
): void {
  // A record that was only just created may have been replaced by the one that the server sent.
  store.unlocked(record, (_, saved) => {
    const target = (saved as R | undefined) ?? record
    if (target._temp) return write.failed?.()
    const lock = store.lock(target)
    const outcome = perform(store, target, write, latest.get(lock))
    latest.set(lock, outcome)
    void outcome
      .finally(() => {
        if (latest.get(lock) === outcome) lock.success()
      })
      .then((tell) => tell())
  })
}

/** Answers how to tell the caller, who hears of it when the record is free again. */
async function perform<R extends Writable, Answer>(
  store: RecordStore<R>,
  record: R,
  { change, send, save, done, failed }: RecordWrite<R, Answer>,
  before?: Promise<unknown>,
): Promise<() => void> {
  const undo = store.exists(record.id) ? change?.(record) : undefined
  const sent = send(record).then(
    ({ data }) => ({ data }),
    (failure: ApiFailure) => ({ failure }),
  )
  await Promise.allSettled([before])
  const outcome = await sent
  const isHeld = store.exists(record.id)
  if ('failure' in outcome) {
    if (isHeld) undo?.()
    return () => failed?.(outcome.failure)
  }
  if (isHeld) save(outcome.data, record)
  return () => done?.(record, outcome.data)
}
