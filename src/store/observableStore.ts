import { Emitter, type Off } from './emitter'
import type { RecordId, StoredRecord } from './storeData'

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

/** What ends screen-bound subscriptions and runs their callbacks. */
export interface StoreScreen {
  nextUpdate(update: () => void): void
  whenEnded(step: () => void): Off
}

/** What can be heard of a store: its events, one by one or gathered in transactions. */
export abstract class ObservableStore<R extends StoredRecord> {
  /** Called with each root store that starts without listeners, for those who must hear every store. */
  static whenStarted?: (store: ObservableStore<StoredRecord>) => void

  private events = new Emitter<StoreEvents<R>>()
  private deferredEvents?: Delivery<R>[]

  constructor(readonly parent?: ObservableStore<R>) {
    if (!parent) ObservableStore.whenStarted?.(this)
  }

  abstract match(record: R): boolean
  abstract tryGet(id: unknown): R | null

  get root(): this {
    return (this.parent ?? this) as this
  }

  /** Runs after each change, or once at the end of a transaction, before anybody hears of it: to drop caches. */
  _afterChangeCallback(): void {}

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
        // A record that is being created gets another id.
        if (record !== target && record.id !== id) return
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
    const off = this.watch(
      target,
      names,
      (...payload) => screen.nextUpdate(() => callback(...payload)),
      false,
    )
    const record = this.tryGet(id)
    if (immediate && record) callback(record)
    return offMany([off, screen.whenEnded(off)])
  }

  watchAllForScreen(screen: StoreScreen, callback: () => void, immediate = true): Off {
    const off = this.onForScreen(screen, 'changed', callback)
    if (immediate) callback()
    return off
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

  protected dropListeners(): void {
    this.events = new Emitter()
    ObservableStore.whenStarted?.(this)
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

/** Joins subscriptions of any kind into one. */
export function offMany(offs: readonly (Off | null | undefined)[]): Off {
  return () => {
    for (const off of offs) off?.()
  }
}
