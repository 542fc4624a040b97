import { createStore, promisifyRequest, type UseStore } from 'idb-keyval'
import { inTime } from '@/store/saved/inTime'

/**
 * A small database that all tabs share. An action fails when the database throws or stays silent; in the second
 * case it may still happen later, in its turn.
 */
export function deviceDatabase(name: string) {
  const store = createStore(name, 'items')
  return async <T>(action: (store: UseStore) => Promise<T>): Promise<T> => inTime(action(store))
}

/** Removes what people have left under its own id: all of it, or all but that of one person. */
export const clearItems = (store: UseStore, spared?: string): Promise<void> =>
  store('readwrite', (items) => {
    const reading = items.getAll()
    reading.onsuccess = () => {
      for (const { id, person } of reading.result as { id: string; person: string }[])
        if (person !== spared) items.delete(id)
    }
    return promisifyRequest<void>(items.transaction)
  })
