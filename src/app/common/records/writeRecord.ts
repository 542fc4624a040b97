import type { Send } from '@/services/apiTypes'
import type { RecordStore, StoredRecord, StoreLock } from '@/store'
import { underWay } from './underWay'
import { write, type Write } from './write'

/** The steps of a `write`, given the record as it is when its turn has come. */
export interface RecordWrite<R, Answer> extends Pick<Write<Answer>, 'failed' | 'alert'> {
  /** The record is only read again: a page that ends takes nothing with it. */
  isRead?: boolean
  change?: (record: R) => () => void
  send: (record: R) => Send
  lookUp?: (record: R) => Promise<Answer | undefined>
  /** Left out when the store has let go of the record meanwhile. */
  save: (answer: Answer, record: R) => void
  done?: (record: R, answer: Answer) => void
}

interface Turn {
  ended?: Promise<unknown>
}

/** Of the writes that share a lock, the one sent last. */
const latest = new WeakMap<StoreLock, Turn>()

/**
 * A `write` of a record that nobody else writes meanwhile. Writes that waited for the same lock are sent together, and
 * their answers are stored in the order in which they were sent. Callers hear of it when the record is free again.
 */
export function writeRecord<R extends StoredRecord & { _temp?: boolean }, Answer>(
  store: RecordStore<R>,
  given: R,
  { isRead, change, send, lookUp, save, done, failed, alert }: RecordWrite<R, Answer>,
): void {
  const turn: Turn = {}
  const count = () => !isRead && underWay.add(turn)
  // One that nobody has saved yet may never be free.
  if (!given._temp) count()
  // A record that was only just created may have been replaced by the one that the server sent.
  store.unlocked(given, (_, saved) => {
    const record = (saved as R | undefined) ?? given
    const isHeld = () => store.exists(record.id)
    const steps: Write<Answer> = {
      about: record,
      change() {
        const undo = isHeld() ? change?.(record) : undefined
        return () => void (isHeld() && undo?.())
      },
      send: send(record),
      lookUp: lookUp && (() => lookUp(record)),
      save(answer) {
        if (isHeld()) save(answer, record)
        return answer
      },
      done: (answer) => done?.(record, answer),
      failed,
      alert,
    }
    const lock = store.lock(record)
    const after = latest.get(lock)?.ended
    latest.set(lock, turn)
    count()
    const end = () => underWay.delete(turn)
    const start = () =>
      write(steps, { after, release: () => void (latest.get(lock) === turn && lock.success()) })
    // Read beside a write that is on its way, the record might come as it was before that.
    turn.ended = isRead && after ? after.then(start, start) : start()
    turn.ended.then(end, end)
  })
}
