import { get, promisifyRequest, set } from 'idb-keyval'
import { offlineDatabase } from './offlineDatabase'
import type { RecordId, StoredRecord } from '../storeData'

export type Records = readonly StoredRecord[]

/** How the records of one key lie in the database. */
export interface SavedForm {
  read(): Promise<Records | undefined>
  /** Goes on only as long as the write `isWanted`. */
  write(records: Records, isWanted: () => boolean): Promise<unknown>
}

/** One item with the whole list. */
export const savedAsList = (key: string): SavedForm => ({
  read: () => offlineDatabase.read((database) => get<Records>(key, database)),
  write: (records) => offlineDatabase.write((database) => set(key, records, database)),
})

/** So many records are copied in one task; a slow phone does that within a frame or two. */
const SLICE = 100

const revisions = new WeakMap<object, number>()
let lastRevision = 0

/** The record is to be written again with the next copy of its list. */
export const revise = (record: object): void => void revisions.set(record, ++lastRevision)

const revisionOf = (record: object) => revisions.get(record) ?? 0

/**
 * An item for each record, under `[key, id]`: for long lists, and for those that tabs share. Only what has changed here
 * is written.
 */
export class SavedOneByOne implements SavedForm {
  /** The revisions that the database is known to hold. */
  private saved = new Map<RecordId, number>()

  constructor(private readonly key: string) {}

  async read(): Promise<Records | undefined> {
    const records: StoredRecord[] = []
    for (;;) {
      const slice = await this.readAfter(records.at(-1)?.id ?? -Infinity)
      if (!slice) return undefined
      records.push(...slice)
      if (slice.length < SLICE) break
    }
    this.saved = new Map(records.map(({ id }) => [id, 0]))
    return records.length ? records : undefined
  }

  async write(records: Records, isWanted: () => boolean): Promise<void> {
    const held = new Map(records.map((record) => [record.id, record]))
    const changed = records.filter((record) => this.saved.get(record.id) !== revisionOf(record))
    const gone = [...this.saved.keys()].filter((id) => !held.has(id))
    const ids = [...gone, ...changed.map(({ id }) => id)]
    for (let start = 0; start < ids.length && isWanted(); start += SLICE) {
      // What a failure leaves undone is still different at the next write.
      if (!(await this.writeSlice(ids.slice(start, start + SLICE), held))) return
    }
  }

  private readAfter(id: RecordId): Promise<StoredRecord[] | undefined> {
    return offlineDatabase.read((database) =>
      database('readonly', (items) => {
        // Among keys, lists come after all numbers and texts.
        const rest = IDBKeyRange.bound([this.key, id], [this.key, []], true)
        return promisifyRequest(items.getAll(rest, SLICE) as IDBRequest<StoredRecord[]>)
      }),
    )
  }

  private writeSlice(ids: RecordId[], held: Map<RecordId, StoredRecord>): Promise<boolean> {
    return offlineDatabase.write((database) =>
      database('readwrite', async (items) => {
        const written = ids.map((id) => {
          const record = held.get(id)
          if (record) items.put(record, [this.key, id])
          else items.delete([this.key, id])
          return { id, revision: record && revisionOf(record) }
        })
        // A busy tab that ends now would not get to it.
        items.transaction.commit()
        await promisifyRequest(items.transaction)
        for (const { id, revision } of written) {
          if (revision === undefined) this.saved.delete(id)
          else this.saved.set(id, revision)
        }
      }),
    )
  }
}
