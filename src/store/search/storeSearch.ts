import { Emitter, type Off } from '../emitter'
import { isEqual } from '../isEqual'
import { offMany } from '../observableStore'
import type { RecordStore } from '../recordStore'
import { extractTagsFromString, type SearchFilters } from './searchText'
import type { RecordId, StoredRecord } from '../storeData'
import type { TextIndex } from './textIndex'

/** A text that the user searches for. Screens follow it and show the records that match. */
export abstract class BaseStoreSearch<R extends StoredRecord> {
  query = ''
  private listeners = new Emitter<{ changed: [] }>()

  abstract match(record: R): boolean

  filter(records: Iterable<R>): R[] {
    return [...records].filter((record) => this.match(record))
  }

  /** Runs `listener` now, unless `immediate` is false, and whenever other records may match. */
  on(listener: () => void, immediate = true): Off {
    const off = this.listeners.on('changed', listener)
    if (immediate) listener()
    return off
  }

  trigger(): void {
    this.listeners.emit('changed')
  }

  reset(clearListeners = false): this {
    this.query = ''
    this.trigger()
    if (clearListeners) this.listeners = new Emitter()
    return this
  }
}

/** Tests a record for the value that the text gave for a filter. */
export type SearchMatcher<R> = (record: R, value: never, name: string) => boolean

export interface SearchOptions<R> {
  /** Makes filters of words like "due:today". */
  autoTags: boolean
  /** Tags that stay in the free text. */
  ignoreTags: readonly string[]
  /** Tags that are dropped. */
  discardTags: readonly string[]
  /** Texts whose first occurrence is dropped from the free text. */
  ignoreTextChars: readonly string[]
  /** Each adds filters and answers the text without what it took. */
  extractors: readonly ((text: string, filters: SearchFilters) => string)[]
  /** Correct the filters of the whole text. */
  sanitizers: readonly ((filters: SearchFilters) => void)[]
  /** By filter; `_fallback` serves all filters without a matcher of their own. */
  matchers: Readonly<Record<string, SearchMatcher<R>>>
  /** The filter that gets the free text; none if empty. */
  textMatcher: string
}

/** Searches records in memory: the text is read into named filters, each tested once per record. */
export class StoreSearch<R extends StoredRecord> extends BaseStoreSearch<R> {
  readonly options: SearchOptions<R>
  private current?: SearchFilters
  private cache = new Map<RecordId, boolean>()
  private readonly matchersCache = new Map<string, Map<RecordId, boolean>>()
  private found?: ReadonlySet<string>

  constructor(options: Partial<SearchOptions<R>> = {}, textIndex?: TextIndex) {
    super()
    this.options = { ...StoreSearch.defaultOptions, ...options }
    const { matchers, textMatcher } = this.options
    if (!textIndex || Object.hasOwn(matchers, textMatcher)) return
    const _text: SearchMatcher<R> = (record, text) => {
      this.found ??= new Set(textIndex.search(text))
      return this.found.has(String(record.id))
    }
    this.options.matchers = { ...matchers, _text }
  }

  static readonly defaultOptions: SearchOptions<StoredRecord> = {
    autoTags: false,
    ignoreTags: [],
    discardTags: [],
    ignoreTextChars: [],
    extractors: [],
    sanitizers: [],
    matchers: {},
    textMatcher: '_text',
  }

  set(text?: string | null): this {
    if (!text?.trim()) return this.reset()
    this.query = text
    const filters = this.read(text)
    for (const name of this.matchersCache.keys()) {
      if (!isEqual(filters[name], this.current?.[name])) this.matchersCache.delete(name)
    }
    this.found = undefined
    this.cache.clear()
    this.current = filters
    this.trigger()
    return this
  }

  match(record: R): boolean {
    if (!this.current) return true
    let result = this.cache.get(record.id)
    if (result === undefined) {
      result = Object.keys(this.current).every((name) => this.matchFilter(record, name))
      this.cache.set(record.id, result)
    }
    return result
  }

  override reset(clearListeners?: boolean): this {
    this.current = undefined
    this.clearCache()
    return super.reset(clearListeners)
  }

  clearCache(): void {
    this.cache.clear()
    this.matchersCache.clear()
    this.found = undefined
  }

  clearObjectCache({ id }: R): void {
    this.cache.delete(id)
    for (const results of this.matchersCache.values()) results.delete(id)
  }

  /** Judges the records of a store again when they change. */
  clearCacheBindToStore(store: RecordStore<R>): Off {
    return offMany([
      store.on('inserted', () => (this.found = undefined)),
      store.on('updated', (record) => {
        this.found = undefined
        this.clearObjectCache(record)
      }),
    ])
  }

  private read(text: string): SearchFilters {
    const { extractors, autoTags, ignoreTags, discardTags, ignoreTextChars, sanitizers, textMatcher } =
      this.options
    const filters = Object.create(null) as SearchFilters
    for (const extract of extractors) text = extract(text, filters)
    if (autoTags) {
      const { results, out } = extractTagsFromString(text, ignoreTags, discardTags)
      Object.assign(filters, results)
      text = out
    }
    for (const chars of ignoreTextChars) text = text.replace(chars, '')
    text = text.trim()
    if (text && textMatcher) filters[textMatcher] = text
    for (const sanitize of sanitizers) sanitize(filters)
    return filters
  }

  private matchFilter(record: R, name: string): boolean {
    let results = this.matchersCache.get(name)
    if (!results) this.matchersCache.set(name, (results = new Map<RecordId, boolean>()))
    let result = results.get(record.id)
    if (result === undefined) {
      const { matchers } = this.options
      const matcher = Object.hasOwn(matchers, name) ? matchers[name] : matchers._fallback
      result = !!matcher?.(record, this.current?.[name] as never, name)
      results.set(record.id, result)
    }
    return result
  }
}

/** Searches on the server, which answers the ids of the records that match, or nothing for no restriction. */
export class RemoteStoreSearch<R extends StoredRecord> extends BaseStoreSearch<R> {
  /** Nothing as long as every record matches. */
  results?: ReadonlySet<RecordId>
  private runningSearchs = 0
  /** Rises with every new text: late answers to older ones are dropped. */
  private turn = 0

  constructor(
    private readonly execute: (
      text: string,
      isCurrent: () => boolean,
    ) => Promise<readonly RecordId[] | null | undefined>,
  ) {
    super()
  }

  async set(text: string): Promise<void> {
    this.query = text
    const turn = ++this.turn
    const isCurrent = () => turn === this.turn
    this.runningSearchs++
    let ids: readonly RecordId[] | null | undefined
    try {
      ids = await this.execute(text, isCurrent)
    } catch (reason) {
      if (reason === 'abort') return
      ids = []
    } finally {
      this.runningSearchs--
    }
    if (!isCurrent()) return
    this.results = ids ? new Set(ids) : undefined
    this.trigger()
  }

  override reset(clearListeners?: boolean): this {
    this.turn++
    this.results = undefined
    return super.reset(clearListeners)
  }

  isRunning(): boolean {
    return this.runningSearchs > 0
  }

  match(record: R): boolean {
    return !this.results || this.results.has(record.id)
  }
}
