import type { Class } from '../mixin'
import type { StoreEvent, StoreEvents } from '../observableStore'
import { revise } from './savedForms'
import { session } from '../session'
import type { AnyStore, Store } from '../store'
import type { StoreData, StoredRecord } from '../storeData'
import { silently, type Access, type StoreLoader } from '../storeLoader'
import { StoreLocalStorage } from './storeLocalStorage'

/**
 * Keeps a copy of a store's records in the offline database, written a second after the last change and read when the
 * store is made.
 */
export function StoreLocalStorageMixin<Base extends Class<AnyStore>>(Base: Base): Base {
  class KeptStore extends (Base as Class<Store<StoredRecord>>) {
    // Truly private: this lies over classes that have names of their own.
    #saved?: { item: StoreLocalStorage; records: () => StoredRecord[]; restored: Promise<void> }

    override async whenRestored(): Promise<void> {
      const { root } = this
      // Reading begins when the records are first asked for.
      void root.data
      await root.#saved?.restored
      await super.whenRestored()
    }

    override _createData(): StoreData<StoredRecord> {
      const data = super._createData()
      const key = this.enableLocalStorage && this._getLocalStorageKey()
      if (!key) return data
      const item = StoreLocalStorage.of(key, this.savesAtOnce)
      item.isUrgent = this.savesAtOnce
      const records = () => data.all()
      data.onChange = () => item.persist(records)
      this.#saved = { item, records, restored: this.#restore(data, item, records) }
      return data
    }

    override _clear(clearListeners?: boolean): void {
      this.#saved?.item.cancel(this.#saved.records)
      this.#saved = undefined
      super._clear(clearListeners)
    }

    override _afterChange<Name extends StoreEvent>(name: Name, ...payload: StoreEvents<StoredRecord>[Name]) {
      const [record] = payload
      if (record && (this.localStorageScopedKey || this.savesAtOnce)) revise(record)
      super._afterChange(name, ...payload)
    }

    override createSnapshot(): void {
      const records = this.query().toArray()
      this.#snapshot()?.persist(() => records)
    }

    override async restoreSnapshot(): Promise<boolean> {
      const item = this.#snapshot()
      if (!item) return false
      const { data } = this
      const records = item.pending() ?? (await session.during(item.load()))
      // The store has been emptied meanwhile, and must stay so.
      if (!records || data !== this.data) return false
      for (const record of records) if (!data.exists(record.id)) data.push(record)
      return true
    }

    override async amendSnapshot(change: (saved: readonly StoredRecord[]) => StoredRecord[]): Promise<void> {
      const item = this.#snapshot()
      if (!item) return
      const saved = item.pending() ?? (await session.during(item.load()))
      // It may have been saved anew meanwhile.
      const records = item.pending() ?? saved
      if (!records) return
      const known = new Set(records)
      const changed = change(records)
      for (const record of changed) if (!known.has(record)) revise(record)
      item.persist(() => changed)
    }

    override async tryGetFromStore(id: unknown): Promise<StoredRecord | null | undefined> {
      const record = this.tryGet(id)
      if (record) return record
      if (this.root.enableLocalStorage) {
        await this.whenRestored()
        return this.tryGet(id)
      }
      return (await this.#snapshot()?.load())?.find((saved) => saved.id === id)
    }

    _getLocalStorageKey(): string | undefined {
      const key = this.localStorageKey ?? (this.typeName && `${this.typeName}-store`)
      if (!key) {
        console.warn('Missing localStorageKey for store, localStorage is disabled')
        return undefined
      }
      if (!this.localStorageScopedKey || !this.parent) return key
      // A predicate has no text of its own, so views made with one have no item either.
      return typeof this.scopeFilters === 'function' ? undefined : `${key}-${this._createKeyFromScope()}`
    }

    /** Matchers are left out of the text: they have none. */
    _createKeyFromScope(): number {
      let hash = 0
      const text = JSON.stringify(this.scopeFilters) ?? ''
      for (let i = 0; i < text.length; i++) hash = (Math.imul(hash, 31) + text.charCodeAt(i)) | 0
      return hash
    }

    #snapshot(): StoreLocalStorage | undefined {
      const key = this._getLocalStorageKey()
      return key ? StoreLocalStorage.of(key, this.localStorageScopedKey) : undefined
    }

    async #restore(
      data: StoreData<StoredRecord>,
      item: StoreLocalStorage,
      source: () => StoredRecord[],
    ): Promise<void> {
      if (!this.localStorageAutoload) return
      const records = await item.load()
      if (!records || this.#saved?.records !== source) return
      try {
        if (this.localStorageReplace) {
          data.replace(records)
          item.cancel(source)
        } else {
          for (const record of records) data.push(record)
        }
      } catch (error) {
        console.error(error)
      }
    }
  }
  return KeptStore as never
}

/** Makes a loader look for a record in the saved copy, too, before it asks the server. */
export function StoreLoaderLocalStorageMixin<Base extends Class<StoreLoader<AnyStore>>>(Base: Base): Base {
  class KeptStoreLoader extends (Base as Class<StoreLoader<AnyStore>>) {
    override _getOrLoad(...[id, action, params]: Parameters<Access<unknown>>) {
      return silently(async () => {
        const saved: unknown = await session.during(this.store.tryGetFromStore(id))
        return saved ?? this._load(action, params)
      })
    }
  }
  return KeptStoreLoader as never
}
