import { createStore, type UseStore } from 'idb-keyval'
import { inTime } from '@/store/saved/inTime'

/**
 * A small database that all tabs share. An action fails when the database throws or stays silent; in the second
 * case it may still happen later, in its turn.
 */
export function deviceDatabase(name: string) {
  const store = createStore(name, 'items')
  return async <T>(action: (store: UseStore) => Promise<T>): Promise<T> => inTime(action(store))
}
