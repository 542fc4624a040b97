import type { AnyStore } from './store'
import { StoreLocalStorage } from './saved/storeLocalStorage'

/** All stores that have a name. */
export const StoreRegistry = {
  stores: new Map<string, AnyStore>(),

  register<S extends AnyStore>(name: string, store: S): S {
    this.stores.set(name, store)
    return store
  },

  get(name: string): AnyStore | undefined {
    return this.stores.get(name)
  },

  /** Settles when every store has its saved records: what the server says comes after them. */
  async whenRestored(): Promise<void> {
    await Promise.all([...this.stores.values()].map((store) => store.whenRestored()))
  },

  /** Empties all stores before anybody hears of it, so that no listener meets, or saves, what is left of the rest. */
  clearAll(): void {
    const stores = [...this.stores.values()]
    for (const store of stores) store._clear()
    StoreLocalStorage.resume()
    for (const store of stores) store._afterChange('cleared')
  },
}
