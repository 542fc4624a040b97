import { StoreError, StoreNotFoundError } from './errors'
import { isEqual } from './isEqual'
import { Matchers, type Filters } from './matchers'
import { ObservableStore } from './observableStore'
import { outdateRequests } from './sharedRequests'
import { StoreData, type RecordId, type StoredRecord } from './storeData'
import { computeMoveBounds, StoreLock } from './storeLock'
import { StoreQuery } from './storeQuery'
import type { StoreResults } from './storeResults'

/** New values by property, or functions that compute them from the current ones. */
export type Changes<R> = {
  [Property in keyof R]?: R[Property] | ((value: R[Property], record: R) => R[Property])
}

/** Writes on a view act on its root, with whatever the store's class makes of them. */
const ROOT_OPERATIONS = [
  'insert',
  'update',
  'updateById',
  'upsert',
  'remove',
  'clear',
  'transaction',
  'lock',
  'isLocked',
  'unlocked',
] as const

/**
 * The one home of all records of a kind, or a scoped view of it. There is one object per id, changed in place:
 * whoever holds a record sees every later change.
 */
export class RecordStore<R extends StoredRecord> extends ObservableStore<R> {
  declare readonly parent?: RecordStore<R>

  /** Kind of the records, "card" for example; also their field `__type__`. */
  typeName?: string
  typeNameProperty = '__type__'
  /** Properties whose plain values queries look up instead of comparing. */
  indexProperties: readonly (keyof R & string)[] = []
  /** Whether inserting a held id replaces the record instead of failing. */
  dropDuplicates = false

  private records?: StoreData<R>
  private locks = new Map<string, StoreLock>()

  constructor(
    parent?: RecordStore<R>,
    readonly scopeFilters?: Filters<R>,
    public autoIdPrefix?: string,
  ) {
    super(parent)
    if (!parent) return
    for (const name of ROOT_OPERATIONS) {
      Object.defineProperty(this, name, {
        value: (...args: unknown[]) => (parent[name] as (...args: unknown[]) => unknown)(...args),
      })
    }
  }

  static readonly computeMoveBounds = computeMoveBounds

  /** The root's records. Made on first use, when the settings of the store's class stand. */
  get data(): StoreData<R> {
    const { root } = this
    return (root.records ??= root._createData())
  }

  // What store classes may replace

  /** Turns an incoming object into its stored form. Runs at every insert and update, so also on stored records. */
  format(record: R): R {
    return record
  }

  _createData(): StoreData<R> {
    return new StoreData(this.indexProperties, this.autoIdPrefix)
  }

  /** Empties the root without a word. */
  _clear(clearListeners = false): void {
    this.records = undefined
    this.locks = new Map()
    outdateRequests()
    if (clearListeners) this.dropListeners()
  }

  // Reading

  override match(record: R): boolean {
    return !this.scopeFilters || Matchers.matchObject(record, this.scopeFilters)
  }

  exists(id: unknown): boolean {
    const record = this.data.get(id)
    return !!record && this.match(record)
  }

  get(id: unknown): R {
    const record = this.data.get(id)
    if (!record || !this.match(record))
      throw new StoreNotFoundError(`Object "${String(id)}" not found${this.ofType}`)
    return record
  }

  override tryGet(id: unknown): R | null {
    try {
      return this.get(id)
    } catch (error) {
      if (error instanceof StoreNotFoundError) return null
      throw error
    }
  }

  createQuery(filters?: Filters<R> | null): StoreQuery<R>
  createQuery<Entry>(
    filters: Filters<R> | null | undefined,
    processor: (record: R) => Entry,
  ): StoreQuery<R, Entry>
  createQuery<Entry>(filters?: Filters<R> | null, processor?: (record: R) => Entry): StoreQuery<R, Entry> {
    return new StoreQuery(this.data, Matchers.mergeFilters(this.scopeFilters, filters), processor)
  }

  /** The records that match, in the order of the store; sort the results where order matters. */
  query(filters?: Filters<R> | null): StoreResults<R>
  query<Entry>(filters: Filters<R> | null | undefined, processor: (record: R) => Entry): StoreResults<Entry>
  query<Entry>(filters?: Filters<R> | null, processor?: (record: R) => Entry): StoreResults<R | Entry> {
    return this.createQuery(filters, processor as (record: R) => Entry).execute()
  }

  count(): number {
    return this.parent ? this.query().length : this.data.count()
  }

  /** A live window on the records that match. It has all operations of this store, so scopes can be chained. */
  scoped(filters: Filters<R>): this {
    const merged = Matchers.mergeFilters(this.scopeFilters, filters)
    const Class = this.constructor as new (parent: this, filters?: Filters<R>) => this
    return new Class(this.root, merged)
  }

  /** A view of the records whose `property` is the `targetProperty` of a record that `otherStore` holds now. */
  join<Other extends StoredRecord>(
    property: keyof R & string,
    otherStore: RecordStore<Other>,
    targetProperty: keyof Other & string = 'id',
  ): this {
    const values = otherStore.query().pluck(targetProperty)
    return this.scoped({ [property]: Matchers.any(values) } as Filters<R>)
  }

  /** A separate root store of the same class, with records, listeners and locks of its own. */
  newInstance(): this {
    return new (this.constructor as new () => this)()
  }

  // Writing

  insert(record: Partial<R>): R {
    const stored = this.format(record as R)
    if (this.typeName) (stored as Record<string, unknown>)[this.typeNameProperty] = this.typeName
    if (stored.id && this.data.exists(stored.id)) {
      if (!this.dropDuplicates) throw new StoreError(`Duplicate id "${stored.id}"${this.ofType}`)
      this.data.remove(stored)
    }
    this.data.push(stored)
    this._afterChange('inserted', stored)
    return stored
  }

  /** Copies the fields of `record` onto the stored one of its id, then applies `props`. */
  update(record: Partial<R>, props?: Changes<R> | null, specifier?: unknown): R {
    const stored = this.held(record.id)
    if (record !== stored) Object.assign(stored, record)
    applyChanges(stored, props)
    const formatted = this.format(stored)
    if (formatted !== stored) Object.assign(stored, formatted)
    this.data._index(stored)
    this._afterChange('updated', stored, specifier)
    return stored
  }

  /** As `update`; a new id in `changes` goes to the same object, as when the server names a card made here. */
  updateById(id: unknown, changes: Changes<R>, specifier?: unknown): R {
    const stored = this.held(id)
    const newId = changes.id as RecordId | undefined
    if (newId !== undefined && newId !== stored.id) {
      // The same record may have arrived under its new id meanwhile: this object takes over.
      const other = this.data.get(newId)
      if (other && other !== stored) this.data.remove(other)
      this.data.update({ id: newId } as Partial<R>, id)
    }
    return this.update(stored, changes, specifier)
  }

  upsert(record: Partial<R>, props?: Changes<R> | null, specifier?: unknown): R {
    const formatted = this.format(record as R)
    if (formatted.id != null && this.data.exists(formatted.id))
      return this.update(formatted, props, specifier)
    applyChanges(formatted, props)
    return this.insert(formatted)
  }

  /** As `upsert`, for what a server says again: a record without news stays as it is, and nobody hears of it. */
  renew(record: Partial<R>): R {
    const formatted = this.format(record as R)
    return this.findSame(formatted) ?? this.upsert(formatted)
  }

  remove(record: Partial<R>, ...extra: unknown[]): R {
    const stored = this.data.remove(record)
    this._afterChange('removed', stored, ...extra)
    return stored
  }

  removeById(id: unknown): void {
    this.remove(this.get(id))
  }

  clear(clearListeners = false): this {
    this._clear(clearListeners)
    this._afterChange('cleared')
    return this
  }

  insertMany(records?: readonly Partial<R>[] | null, ...extra: unknown[]): R[] {
    return this.forEach(records, (record) => this.insert(record, ...(extra as [])))
  }

  updateMany(records?: readonly Partial<R>[] | null, props?: Changes<R> | null, specifier?: unknown): R[] {
    return this.forEach(records, (record) => this.update(record, props, specifier))
  }

  upsertMany(records?: readonly Partial<R>[] | null, props?: Changes<R> | null, specifier?: unknown): R[] {
    return this.forEach(records, (record) => this.upsert(record, props, specifier))
  }

  /** From the last to the first. */
  removeMany(records?: readonly Partial<R>[] | null, ...extra: unknown[]): R[] {
    return this.forEach(records && [...records].reverse(), (record) => this.remove(record, ...extra))
  }

  removeAll(filters?: Filters<R> | null): R[] {
    return this.removeMany(this.query(filters).toArray())
  }

  /** Removes what a full list from the server no longer holds. */
  removeAllNotMatching(records: readonly Partial<R>[]): R[] {
    const ids = new Set<unknown>(records.map(({ id }) => id))
    return this.removeMany(
      this.query()
        .filter(({ id }) => !ids.has(id))
        .toArray(),
    )
  }

  /** Puts the given objects in the place of all records of this store or view. */
  replace(records: readonly Partial<R>[]): void {
    this.transaction(() => {
      this.removeAll()
      this.upsertMany(records)
    })
  }

  /** As `renew`, for all records of this store or view: those that are not among them go. */
  renewAll(records: readonly Partial<R>[]): void {
    const listed = records.map((record) => this.format(record as R))
    const news = listed.filter((record) => !this.findSame(record))
    if (!news.length && listed.length === this.query().length) return
    this.transaction(() => {
      this.removeAllNotMatching(listed)
      this.upsertMany(news)
    })
  }

  private findSame(record: R): R | null {
    const held = this.tryGet(record.id)
    const isHeld = (key: string) => isEqual(record[key as keyof R], held![key as keyof R])
    return held && Object.keys(record).every(isHeld) ? held : null
  }

  // Locks

  /**
   * Takes the lock of a record that is about to be written, or joins the one that is held. Release it with `success`,
   * also after a failure: `error` leaves those who wait without an answer.
   */
  lock(
    record: R,
    callback?: (record: R, ...results: unknown[]) => void,
    executor?: (success: StoreLock['success'], error: StoreLock['error'], lock: StoreLock) => void,
  ): StoreLock {
    const id = String(record.id)
    const { locks } = this
    const held = locks.get(id)
    const lock = held ?? new StoreLock((released) => locks.get(id) === released && locks.delete(id))
    locks.set(id, lock)
    lock.wait((...results) => {
      this.broadcast('unlocked', record)
      callback?.(record, ...results)
    })
    if (!held)
      executor?.(
        (...results) => lock.success(...results),
        () => lock.error(),
        lock,
      )
    this.broadcast('locked', record)
    return lock
  }

  isLocked(record: R): boolean {
    return this.locks.has(String(record.id))
  }

  /** Runs `callback` when nobody writes the record: at once, or when its lock is released. */
  unlocked(record: R, callback: (record: R, ...results: unknown[]) => void): void {
    const lock = this.locks.get(String(record.id))
    if (lock) lock.wait((...results) => callback(record, ...results))
    else callback(record)
  }

  private get ofType(): string {
    return this.typeName ? ` in ${this.typeName}` : ''
  }

  private held(id: unknown): R {
    const record = this.data.get(id)
    if (!record) throw new StoreNotFoundError(`Object "${String(id)}" not found${this.ofType}`)
    return record
  }

  private forEach(records: readonly Partial<R>[] | null | undefined, write: (record: Partial<R>) => R): R[] {
    return records?.length ? this.transaction(() => records.map(write)) : []
  }
}

function applyChanges<R extends object>(record: R, changes?: Changes<R> | null): void {
  for (const property in changes) {
    const change = changes[property]
    record[property] = (
      typeof change === 'function'
        ? (change as (value: unknown, record: R) => unknown)(record[property], record)
        : change
    ) as R[typeof property]
  }
}
