import { RecordStore } from './recordStore'
import type { StoredRecord } from './storeData'

/**
 * The class of all domain stores: a record store with a loader, and with settings for the copies that are kept on
 * the device. `new` makes one that lives in memory alone; `storeBuilder` makes one that is kept.
 */
export class Store<R extends StoredRecord, Loader = unknown> extends RecordStore<R> {
  /** Whether all records are kept. Snapshots of views can be made either way. */
  enableLocalStorage = true
  /**
   * For a few records that exist nowhere else. Each is saved by itself, so that tabs keep each other's, and outlives a
   * reload right after a change.
   */
  savesAtOnce = false
  /** The item's key, if it is not the type name followed by "-store". */
  localStorageKey?: string
  /** Whether views have copies of their own. These may be long, so they are kept record by record. */
  localStorageScopedKey = false
  localStorageAutoload = true
  /** Whether saved records take the place of those that the store holds already, or join them. */
  localStorageReplace = true

  private ownLoader?: Loader

  /** Makes the loader of this store or of a view. Given to stores that are registered by name. */
  makeLoader?(store: this): Loader

  /** Loads records from the server into this store or view. */
  loader(): Loader {
    this.ownLoader ??= this.root.makeLoader?.(this)
    if (!this.ownLoader) throw new Error(`There is no loader for ${this.typeName ?? 'this store'}`)
    return this.ownLoader
  }

  override newInstance(): this {
    const instance = super.newInstance()
    instance.makeLoader = (store) => this.root.makeLoader?.(store) as Loader
    return instance
  }

  /** For stores that live for a while: empties this one for good, without a word and without a saved copy. */
  resetWithoutLocalStorage(): void {
    const { root } = this
    root.enableLocalStorage = false
    root._clear(true)
  }

  // What a store that is kept does about it

  /** Settles when the saved records are in, or when it is clear that there are none. */
  async whenRestored(): Promise<void> {}

  /** Saves the records that this store or view holds now under its key. */
  createSnapshot(): void {}

  /**
   * Adds the saved records that the root lacks, silently: send "changed" when all snapshots are in. Answers whether
   * there was a snapshot.
   */
  restoreSnapshot(): Promise<boolean> {
    return Promise.resolve(false)
  }

  /** Changes the saved copy of this view, while the records themselves may not be in memory. */
  amendSnapshot(_change: (saved: readonly R[]) => R[]): Promise<void> {
    return Promise.resolve()
  }

  /** The record from memory or from the saved copy, which a store that isn't kept as a whole reads just for this. */
  tryGetFromStore(id: unknown): Promise<R | null | undefined> {
    return Promise.resolve(this.tryGet(id))
  }
}

// eslint-disable-next-line @typescript-eslint/no-explicit-any -- a store of any records, with any loader
export type AnyStore = Store<any, any>
