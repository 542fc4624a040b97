import { createStore, type UseStore } from 'idb-keyval'

const patience = 3000

/**
 * A small database that all tabs share. An action fails when the database throws or stays silent; in the second
 * case it may still happen later, in its turn.
 */
export function deviceDatabase(name: string) {
  const store = createStore(name, 'items')
  return <T>(action: (store: UseStore) => Promise<T>): Promise<T> => {
    let timer: ReturnType<typeof setTimeout>
    return new Promise<T>((resolve, reject) => {
      timer = setTimeout(() => reject(new Error(`The database ${name} does not answer`)), patience)
      action(store).then(resolve, reject)
    }).finally(() => clearTimeout(timer))
  }
}
