import { readLocal, writeLocal } from '@/app/common/browser/localValue'
import type { Id } from '@/services/records'
import type { WaitingWrite } from './waitingWrites'

type Settled = Pick<WaitingWrite, 'id' | 'kind'> & { records: Id[] }

export const settledWritesKey = 'settledWrites'
const remembered = 200

const read = () =>
  readLocal<(Settled | null)[]>(settledWritesKey, []).filter((one): one is Settled =>
    Array.isArray(one?.records),
  )

/**
 * The last writes of this device that came to an end, and the records that they made. It tells two cards with the same
 * title apart, and keeps a write from being sent again when the database failed to remove it.
 */
export const settledWrites = {
  add({ id, kind }: WaitingWrite, records: Id[]): void {
    writeLocal(settledWritesKey, [{ id, kind, records }, ...read()].slice(0, remembered))
  },

  has: (id: string): boolean => read().some((one) => one.id === id),

  madeRecord: (kind: string, id: Id): boolean =>
    read().some((one) => one.kind === kind && one.records.includes(id)),
}
