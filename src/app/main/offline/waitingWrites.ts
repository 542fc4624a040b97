import { del, promisifyRequest, values } from 'idb-keyval'
import { clearItems, deviceDatabase } from '@/app/common/browser/deviceDatabase'
import type { Id } from '@/services/records'

/** A write that the server has not accepted yet. Plain data, so that it outlives a restart. */
export interface WaitingWrite<Data = unknown> {
  id: string
  /** Tells the user which write this is. */
  label: string
  kind: string
  data: Data
  /** The card that it adds to. Writes of one kind to one card keep their order. */
  target: Id
  /** Records with the same text that were there before it. */
  twins: Id[]
  /** Who wrote it, on which server. */
  person: string
  madeAt: number
  /** It may have been sent, and no answer has come: the server may have it or not. */
  inDoubt?: boolean
  /** When it went out, as long as nothing has come back: the server may still be at work on it. */
  sentAt?: number
  /** The server has refused it. The tab that holds it shows the text to its writer. */
  returned?: boolean
  /** The tab that sends it, and when that tab last said so. */
  held?: { by: string; at: number }
}

// Not among the records: those are copies, which may be thrown away at any time.
const database = deviceDatabase('WaitingWrites')

/** The writes on the device, for all tabs. */
export const waitingWrites = {
  load: (): Promise<WaitingWrite[]> => database((store) => values<WaitingWrite>(store)),

  /**
   * Stores a new write. The database gets the whole order at once, and carries it out even when the tab ends right
   * after: in a busy tab, a second step may take seconds.
   */
  add: (write: WaitingWrite): Promise<void> =>
    database((store) =>
      store('readwrite', (items) => {
        items.put(write, write.id)
        items.transaction.commit()
        return promisifyRequest<void>(items.transaction)
      }),
    ),

  /** Reads a write and stores what `change` makes of it, if anything, with no other tab in between. */
  change: (id: string, change: (stored?: WaitingWrite) => WaitingWrite | undefined): Promise<void> =>
    database((store) =>
      store('readwrite', (items) => {
        const reading = items.get(id)
        reading.onsuccess = () => {
          const changed = change(reading.result as WaitingWrite | undefined)
          if (changed) items.put(changed, id)
        }
        return promisifyRequest<void>(items.transaction)
      }),
    ),

  remove: (id: string): Promise<void> => database((store) => del(id, store)),

  /** Removes all, or all but those of one person. */
  clear: (spared?: string): Promise<void> =>
    database((store) => clearItems(store, spared)).catch(console.warn),
}
