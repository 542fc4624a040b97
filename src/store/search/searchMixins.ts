import type { Class } from '../mixin'
import type { AnyStore, Store } from '../store'
import type { StoredRecord } from '../storeData'
import { StoreSearch, type SearchOptions } from './storeSearch'
import type { TextIndex } from './textIndex'

interface SearchableStore {
  /** How this store's searches read their text. */
  searchOptions: Partial<SearchOptions<StoredRecord>>
  getTextIndex(): TextIndex | undefined
  /** With `bindCacheToStore` the search judges changed records again. */
  createSearch(text?: string | null, bindCacheToStore?: boolean): StoreSearch<StoredRecord>
  /** The records that match a line typed by the user. */
  search(text: string): StoredRecord[]
}

/** `class TagStore extends StoreSearchMixin(StoreTextIndexMixin(Store<Tag>))` can be searched by what people type. */
export function StoreSearchMixin<Base extends Class<AnyStore>>(Base: Base): Base & Class<SearchableStore> {
  class WithSearch extends (Base as Class<Store<StoredRecord>>) implements SearchableStore {
    searchOptions: Partial<SearchOptions<StoredRecord>> = {}

    getTextIndex(): TextIndex | undefined {
      return (this as { textIndex?: TextIndex }).textIndex
    }

    createSearch(text?: string | null, bindCacheToStore = false): StoreSearch<StoredRecord> {
      const search = new StoreSearch<StoredRecord>(this.searchOptions, this.getTextIndex())
      if (bindCacheToStore) search.clearCacheBindToStore(this)
      return text ? search.set(text) : search
    }

    search(text: string): StoredRecord[] {
      const search = this.createSearch(text)
      return this.query((record: StoredRecord) => search.match(record)).toArray()
    }
  }
  return WithSearch as never
}
