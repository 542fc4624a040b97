import { createStore, del, getMany, keys, set } from 'idb-keyval'

/** A change made without a connection. Plain data, so that it outlives a restart. */
export interface WaitingWrite {
  id: string
  /** Tells the user which change this is. */
  label: string
  kind: string
  data: unknown
  userId: number | null
  madeAt: number
  /** It was sent, and no answer has come: the server may have it or not. */
  inDoubt?: boolean
}

const prefix = 'offlineSync-'

// The database of the record stores, which is emptied at every sign-out.
const database = createStore('StoreV1', 'records')

/** The copies of waiting changes on the device, an item for each. */
export const waitingWrites = {
  save: (write: WaitingWrite): Promise<void> => set(prefix + write.id, write, database),
  remove: ({ id }: WaitingWrite): Promise<void> => del(prefix + id, database),

  async load(userId: number | null): Promise<WaitingWrite[]> {
    const names = (await keys<string>(database)).filter((name) => name.startsWith(prefix))
    const writes = (await getMany<WaitingWrite>(names, database)) as WaitingWrite[]
    return writes.filter((write) => write.userId === userId).sort((a, b) => a.madeAt - b.madeAt)
  },
}
