import { RecordStore } from './recordStore'
import { session } from './session'
import type { StoreData, StoredRecord } from './storeData'
import { StoreLocalStorage } from './storeLocalStorage'

/**
 * A record store that keeps a copy of its records in the offline database, written a second after the last change
 * and read when the store is made.
 */
export class Store<R extends StoredRecord, Loader = unknown> extends RecordStore<R> {
  /** Whether all records are kept. Snapshots of views can be made either way. */
  enableLocalStorage = true
  /** The item's key, if it is not the type name followed by "-store". */
  localStorageKey?: string
  /** Whether views have items of their own. */
  localStorageScopedKey = false
  localStorageAutoload = true
  /** Whether saved records take the place of those that the store holds already, or join them. */
  localStorageReplace = true

  private saved?: { item: StoreLocalStorage; records: () => R[]; restored: Promise<void> }
  private ownLoader?: Loader

  /** Makes the loader of this store or of a view. Given to stores that are registered by name. */
  makeLoader?: (store: never) => Loader

  /** Loads records from the server into this store or view. */
  loader(): Loader {
    this.ownLoader ??= this.root.makeLoader?.(this as never)
    if (!this.ownLoader) throw new Error(`There is no loader for ${this.typeName ?? 'this store'}`)
    return this.ownLoader
  }

  override newInstance(): this {
    const instance = super.newInstance()
    instance.makeLoader = this.root.makeLoader
    return instance
  }

  /** Settles when the saved records are in, or when it is clear that there are none. */
  async whenRestored(): Promise<void> {
    const { root } = this
    // Reading begins when the records are first asked for.
    void root.data
    await root.saved?.restored
  }

  override _createData(): StoreData<R> {
    const data = super._createData()
    const key = this.enableLocalStorage && this._getLocalStorageKey()
    if (!key) return data
    const item = StoreLocalStorage.of(key)
    const records = () => data.all()
    data.onChange = () => item.persist(records)
    this.saved = { item, records, restored: this.readSaved(data, item, records) }
    return data
  }

  override _clear(clearListeners?: boolean): void {
    this.saved?.item.cancel(this.saved.records)
    this.saved = undefined
    super._clear(clearListeners)
  }

  /** For stores that live for a while: empties this one for good, without a word and without a saved copy. */
  resetWithoutLocalStorage(): void {
    const { root } = this
    root.enableLocalStorage = false
    root._clear(true)
  }

  /** Saves the records that this store or view holds now under its key. */
  createSnapshot(): void {
    const key = this._getLocalStorageKey()
    if (!key) return
    const records = this.query().toArray()
    StoreLocalStorage.of(key).persist(() => records)
  }

  /** Adds the saved records that the root lacks, silently: send "changed" when all snapshots are in. */
  async restoreSnapshot(): Promise<void> {
    const key = this._getLocalStorageKey()
    if (!key) return
    const item = StoreLocalStorage.of(key)
    const records = item.pending() ?? (await session.during(item.load()))
    for (const record of (records ?? []) as R[]) if (!this.data.exists(record.id)) this.data.push(record)
  }

  /** The record from memory or from the saved copy, which a store that isn't kept as a whole reads just for this. */
  async tryGetFromStore(id: unknown): Promise<R | null | undefined> {
    const record = this.tryGet(id)
    if (record) return record
    if (this.root.enableLocalStorage) {
      await this.whenRestored()
      return this.tryGet(id)
    }
    const key = this._getLocalStorageKey()
    const records = key && (await StoreLocalStorage.of(key).load())
    return (records as R[] | undefined)?.find((saved) => saved.id === id)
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

  private async readSaved(data: StoreData<R>, item: StoreLocalStorage, source: () => R[]): Promise<void> {
    if (!this.localStorageAutoload) return
    const records = (await item.load()) as R[] | undefined
    if (!records || this.saved?.records !== source) return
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

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- a store of any records, with any loader
export type AnyStore = Store<any, any>
