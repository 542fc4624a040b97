import type { Id } from '@/services/records'
import { readLocal, writeLocal } from '../browser/localValue'

/** What one request has made; `id` is that of a write that could have waited. */
interface Made {
  id?: string
  kind: string
  records: Id[]
}

export const madeHereKey = 'settledWrites'
const remembered = 200

const read = () =>
  readLocal<(Made | null)[]>(madeHereKey, []).filter((one): one is Made => Array.isArray(one?.records))

/**
 * What this device's last requests have made, in all tabs. When an answer was lost, we look for the record: one that
 * another request has made is not it.
 */
export const madeHere = {
  add: (kind: string, records: Id[], write?: string): void =>
    writeLocal(madeHereKey, [{ id: write, kind, records }, ...read()].slice(0, remembered)),

  has: (kind: string, id: Id): boolean =>
    read().some((made) => made.kind === kind && made.records.includes(id)),

  /** Whether a write has come to its end, though the database may have failed to remove it. */
  hasSettled: (write: string): boolean => read().some(({ id }) => id === write),
}
