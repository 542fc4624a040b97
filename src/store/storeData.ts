import { StoreError, StoreNotFoundError } from './errors'

export type RecordId = number | string

export interface StoredRecord {
  id: RecordId
}

/** Values are looked up by their text form: 5 and "5" are the same. Numbers stand for their texts, being faster. */
function keyOf(value: unknown): unknown {
  if (typeof value === 'number') return value
  const text = String(value)
  const number = Number(text)
  return String(number) === text ? number : text
}

/** A record with its place in the list of each indexed property, so that leaving them takes no search. */
interface Entry<R> {
  record: R
  lists: (Set<R> | undefined)[]
}

function listOf<R>(index: Map<unknown, Set<R>>, key: unknown): Set<R> {
  let list = index.get(key)
  if (!list) index.set(key, (list = new Set()))
  return list
}

/** The records of one root store in the order of their insertion, with their id map and indexes. */
export class StoreData<R extends StoredRecord> {
  private entries = new Map<unknown, Entry<R>>()
  /** For each indexed property, the records by value, in the order in which they were last indexed. */
  private indexes: Map<unknown, Set<R>>[] = []
  private missingIdCounter = 0
  /** Hears of every change, for those who keep a copy. */
  onChange?: () => void

  constructor(
    readonly indexProperties: readonly string[] = [],
    private readonly autoIdPrefix = 'auto-',
  ) {
    this.empty()
  }

  exists(id: unknown): boolean {
    return this.entries.has(keyOf(id))
  }

  count(): number {
    return this.entries.size
  }

  all(): R[] {
    // Several times faster than `Array.from` with a function.
    const records: R[] = []
    for (const { record } of this.entries.values()) records.push(record)
    return records
  }

  get(id: unknown): R | undefined {
    return this.entries.get(keyOf(id))?.record
  }

  /** The records whose indexed `property` has this value. */
  lookUp(property: string, value: unknown): ReadonlySet<R> | undefined {
    return this.indexes[this.indexProperties.indexOf(property)]?.get(keyOf(value))
  }

  push(record: R): void {
    record.id ??= this.nextId()
    const key = keyOf(record.id)
    if (this.entries.has(key)) throw new StoreError('Duplicate id')
    // Made in its full length: growing one by one takes much more memory.
    const entry = { record, lists: new Array<Set<R> | undefined>(this.indexProperties.length) }
    this.entries.set(key, entry)
    this.index(entry)
  }

  /** Copies `changes` onto the record held under `id`, which may take another id this way. */
  update(changes: Partial<R>, id: unknown = changes.id): R {
    const entry = this.held(id)
    const { record } = entry
    Object.assign(record, changes)
    const [oldKey, key] = [keyOf(id), keyOf(record.id)]
    if (key !== oldKey) {
      // The record keeps its place among the others.
      this.entries = new Map(Array.from(this.entries, ([k, e]) => [k === oldKey ? key : k, e]))
    }
    this.index(entry)
    return record
  }

  remove({ id }: { id?: unknown }): R {
    const { record, lists } = this.held(id)
    for (const list of lists) list?.delete(record)
    this.entries.delete(keyOf(id))
    this.onChange?.()
    return record
  }

  replace(records: readonly R[]): void {
    this.empty()
    for (const record of records) this.push(record)
    this.missingIdCounter = records.length
    this.onChange?.()
  }

  /** Puts a record that has changed under its present values. */
  _index({ id }: R): void {
    this.index(this.held(id))
  }

  private index({ record, lists }: Entry<R>): void {
    const { indexProperties } = this
    this.indexes.forEach((index, i) => {
      lists[i]?.delete(record)
      const value = record[indexProperties[i] as keyof R]
      lists[i] = value === undefined ? undefined : listOf(index, keyOf(value)).add(record)
    })
    this.onChange?.()
  }

  private empty(): void {
    this.entries.clear()
    this.indexes = this.indexProperties.map(() => new Map<unknown, Set<R>>())
    this.missingIdCounter = 0
  }

  private held(id: unknown): Entry<R> {
    const entry = this.entries.get(keyOf(id))
    if (!entry) throw new StoreNotFoundError('Object does not exist')
    return entry
  }

  private nextId(): string {
    let id: string
    do id = `${this.autoIdPrefix}${this.missingIdCounter++}`
    while (this.exists(id))
    return id
  }
}
