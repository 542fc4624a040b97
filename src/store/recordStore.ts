import { Emitter, type Off } from './emitter'
import { StoreError, StoreNotFoundError } from './errors'
import { Matchers, type Filters } from './matchers'
import { StoreData, type RecordId, type StoredRecord } from './storeData'
import { computeMoveBounds, StoreLock } from './storeLock'
import { StoreQuery } from './storeQuery'
import type { StoreResults } from './storeResults'

type Details<R> = [record: R, ...details: unknown[]]

export interface StoreEvents<R> {
  inserted: Details<R>
  /** With the specifier that the writer gave. */
  updated: Details<R>
  /** With the further arguments of `remove`. */
  removed: Details<R>
  cleared: []
  /** After each change, or once at the end of a transaction. */
  changed: []
  locked: Details<R>
  unlocked: Details<R>
}

export type StoreEvent = keyof StoreEvents<never>

type Delivery<R> = { [Name in StoreEvent]: { name: Name; payload: StoreEvents<R>[Name] } }[StoreEvent]

type Listener<R> = (...details: Details<R>) => void

/** New values by property, or functions that compute them from the current ones. */
export type Changes<R> = {
  [Property in keyof R]?: R[Property] | ((value: R[Property], record: R) => R[Property])
}

/** What ends screen-bound subscriptions and runs their callbacks. */
export interface StoreScreen {
  nextUpdate(update: () => void): void
  whenEnded(step: () => void): Off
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
export class RecordStore<R extends StoredRecord> {
  /** Kind of the records, "card" for example; also their field `__type__`. */
  typeName?: string
  typeNameProperty = '__type__'
  /** Properties whose plain values queries look up instead of comparing. */
  indexProperties: readonly (keyof R & string)[] = []
  /** Whether inserting a held id replaces the record instead of failing. */
  dropDuplicates = false

  private records?: StoreData<R>
  private events = new Emitter<StoreEvents<R>>()
  private locks = new Map<string, StoreLock>()
  private deferredEvents?: Delivery<R>[]

  /** Called with each root store that starts without listeners, for those who must hear every store. */
  static whenStarted?: (store: RecordStore<StoredRecord>) => void

  constructor(
    readonly parent?: RecordStore<R>,
    readonly scopeFilters?: Filters<R>,
    public autoIdPrefix?: string,
  ) {
    if (!parent) {
      RecordStore.whenStarted?.(this as unknown as RecordStore<StoredRecord>)
      return
    }
    for (const name of ROOT_OPERATIONS) {
      Object.defineProperty(this, name, {
        value: (...args: unknown[]) => (parent[name] as (...args: unknown[]) => unknown)(...args),
      })
    }
  }

  static readonly computeMoveBounds = computeMoveBounds

  get root(): this {
    return (this.parent ?? this) as this
  }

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

  /** Runs after each change, or once at the end of a transaction, before anybody hears of it: to drop caches. */
  _afterChangeCallback(): void {}

  _createData(): StoreData<R> {
    return new StoreData(this.indexProperties, this.autoIdPrefix)
  }

  /** Empties the root without a word. */
  _clear(clearListeners = false): void {
    this.records = undefined
    this.locks = new Map()
    if (!clearListeners) return
    this.events = new Emitter()
    RecordStore.whenStarted?.(this as unknown as RecordStore<StoredRecord>)
  }

  // Reading

  match(record: R): boolean {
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

  tryGet(id: unknown): R | null {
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

  /**
   * Runs `fn` and holds all events until it ends. Then each record's event is sent once, with the payload of its
   * first time, and one "changed" for all.
   */
  transaction<Result>(fn: () => Result): Result {
    if (this.deferredEvents) return fn()
    const deferred: Delivery<R>[] = []
    this.deferredEvents = deferred
    try {
      return fn()
    } finally {
      // Also after a failure: what has been changed by then must be heard of.
      try {
        this._afterChangeCallback()
      } finally {
        this.deferredEvents = undefined
      }
      const sent = new Map<StoreEvent, Set<RecordId>>()
      for (const { name, payload } of deferred) {
        const id = payload[0]?.id
        if (id !== undefined) {
          let ids = sent.get(name)
          if (!ids) sent.set(name, (ids = new Set()))
          if (ids.has(id)) continue
          ids.add(id)
        }
        this.broadcast(name, ...(payload as never))
      }
      this.broadcast('changed')
    }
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

  // Events

  broadcast<Name extends StoreEvent>(name: Name, ...payload: StoreEvents<R>[Name]): void {
    this.events.emit(name, ...payload)
  }

  /** On a view, events of records outside its scope are not heard. */
  on<Name extends StoreEvent>(
    names: Name | readonly Name[],
    callback: (...payload: StoreEvents<R>[Name]) => void,
  ): Off {
    const { root } = this
    const listener = (...payload: StoreEvents<R>[Name]) => {
      const [record] = payload
      if (!record || this.match(record)) callback(...payload)
    }
    return offMany(
      [names].flat().map((name) => root.events.on(name as Name, this.parent ? listener : callback)),
    )
  }

  /**
   * Follows one record: runs `callback` now, if it is held, and after its events ("inserted", "updated" and "removed"
   * if none are named).
   */
  watch(target: R | RecordId, callback: Listener<R>, immediate?: boolean): Off
  watch(target: R | RecordId, names: WatchedEvents, callback: Listener<R>, immediate?: boolean): Off
  watch(target: R | RecordId, ...rest: WatchArguments<R>): Off {
    const { id, names, callback, immediate } = watchOptions(target, rest)
    const offs = names.map((name) =>
      this.on(name, (record: R, ...payload: unknown[]) => {
        if (record.id !== id) return
        if (this.parent) callback(record)
        else callback(record, ...payload, name)
      }),
    )
    const record = this.tryGet(id)
    if (immediate && record) callback(record)
    return offMany(offs)
  }

  watchAll(callback: () => void, immediate = true): Off {
    const off = this.on('changed', callback)
    if (immediate) callback()
    return off
  }

  // The same for screens: callbacks run in the screen's next update and end with it

  onForScreen<Name extends StoreEvent>(
    screen: StoreScreen,
    names: Name | readonly Name[],
    callback: (...payload: StoreEvents<R>[Name]) => void,
  ): Off {
    const off = this.on(names, (...payload) => screen.nextUpdate(() => callback(...payload)))
    return offMany([off, screen.whenEnded(off)])
  }

  watchForScreen(screen: StoreScreen, target: R | RecordId, callback: Listener<R>, immediate?: boolean): Off
  watchForScreen(
    screen: StoreScreen,
    target: R | RecordId,
    names: WatchedEvents,
    callback: Listener<R>,
    immediate?: boolean,
  ): Off
  watchForScreen(screen: StoreScreen, target: R | RecordId, ...rest: WatchArguments<R>): Off {
    const { id, names, callback, immediate } = watchOptions(target, rest)
    const off = this.watch(id, names, (...payload) => screen.nextUpdate(() => callback(...payload)), false)
    const record = this.tryGet(id)
    if (immediate && record) callback(record)
    return offMany([off, screen.whenEnded(off)])
  }

  watchAllForScreen(screen: StoreScreen, callback: () => void, immediate = true): Off {
    const off = this.onForScreen(screen, 'changed', callback)
    if (immediate) callback()
    return off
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

  _afterChange<Name extends StoreEvent>(name: Name, ...payload: StoreEvents<R>[Name]): void {
    if (this.deferredEvents) {
      this.deferredEvents.push({ name, payload } as never)
      return
    }
    this._afterChangeCallback()
    this.broadcast(name, ...payload)
    this.broadcast('changed')
  }
}

type RecordEvent = Exclude<StoreEvent, 'cleared' | 'changed'>
type WatchedEvents = RecordEvent | readonly RecordEvent[] | null | undefined
type WatchArguments<R> =
  | [callback: Listener<R>, immediate?: boolean]
  | [names: WatchedEvents, callback: Listener<R>, immediate?: boolean]

function watchOptions<R extends StoredRecord>(target: R | RecordId, rest: WatchArguments<R>) {
  const [names, callback, immediate = true] = (typeof rest[0] === 'function' ? [null, ...rest] : rest) as [
    WatchedEvents,
    Listener<R>,
    boolean?,
  ]
  return {
    id: typeof target === 'object' ? target.id : target,
    names: names ? [names].flat() : (['inserted', 'updated', 'removed'] satisfies RecordEvent[]),
    callback,
    immediate,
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

/** Joins subscriptions of any kind into one. */
export function offMany(offs: readonly (Off | null | undefined)[]): Off {
  return () => {
    for (const off of offs) off?.()
  }
}
