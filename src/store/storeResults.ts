import type { Meta } from './matchers'
import type { StoredRecord } from './storeData'

const collator = new Intl.Collator()

const isMissing = (value: unknown) =>
  value === undefined || value === null || value === false || value === '' || Number.isNaN(value)

/**
 * The order of two values: numbers by size, all others by the text collation of the device's language, missing
 * and empty ones last.
 */
export function compareValues(a: unknown, b: unknown, castToInt = false): number {
  if (a === b) return 0
  const missing = Number(isMissing(a)) - Number(isMissing(b))
  if (missing || isMissing(a)) return missing
  if (typeof a === 'number' && typeof b === 'number') return a - b
  if (castToInt) {
    const difference = parseInt(String(a), 10) - parseInt(String(b), 10)
    if (!Number.isNaN(difference)) return difference
  }
  return collator.compare(String(a), String(b))
}

/** An ordered list of records, or of what a query made of them. Its operations answer new lists. */
export class StoreResults<Entry> implements Iterable<Entry> {
  constructor(
    private readonly entries: readonly Entry[],
    readonly meta: ReadonlyMap<unknown, Meta> = new Map(),
  ) {}

  static distinct<T>(items: Iterable<T>): T[] {
    return [...new Set(items)]
  }

  get length(): number {
    return this.entries.length
  }

  [Symbol.iterator](): Iterator<Entry> {
    return this.entries[Symbol.iterator]()
  }

  toArray(): Entry[] {
    return [...this.entries]
  }

  first(): Entry | undefined {
    return this.entries[0]
  }

  limit(max: number): StoreResults<Entry> {
    return this.with(this.entries.slice(0, max))
  }

  filter(predicate: (entry: Entry) => unknown): StoreResults<Entry> {
    return this.with(this.entries.filter((entry) => predicate(entry)))
  }

  sort(compare: (a: Entry, b: Entry) => number): StoreResults<Entry> {
    return this.with([...this.entries].sort(compare))
  }

  /**
   * Sorted by "title", "-created_at", "owner.name" or, with "meta:position", by what a matcher noted; entries that
   * are equal so far by their ids.
   */
  sortBy(keys: string | readonly string[], castToInt = false): StoreResults<Entry> {
    const order = [keys, 'id'].flat().map((key) => ({
      direction: key.startsWith('-') ? -1 : 1,
      path: key.replace(/^[+-]/, ''),
    }))
    const rows = this.entries.map((entry) => ({
      entry,
      values: order.map(({ path }) => this.read(entry, path)),
    }))
    rows.sort((a, b) => {
      for (let i = 0; i < order.length; i++) {
        const result = compareValues(a.values[i], b.values[i], castToInt)
        if (result) return result * order[i]!.direction
      }
      return 0
    })
    return this.with(rows.map(({ entry }) => entry))
  }

  /** The present values at a path; or, for a list of paths, an object with a field for each. */
  pluck<Value = unknown>(path: string): Value[]
  pluck(paths: readonly string[]): Record<string, unknown>[]
  pluck(paths: string | readonly string[]): unknown[] {
    if (typeof paths === 'string') {
      return this.entries.map((entry) => this.read(entry, paths)).filter((value) => value !== undefined)
    }
    return this.entries.map((entry) =>
      Object.fromEntries(paths.map((path) => [path.replace(/^meta:/, ''), this.read(entry, path)])),
    )
  }

  /** Entries by the text form of their value at a path; whole-number keys come first, as in every object. */
  groupBy(path: string): Record<string, Entry[]>
  groupBy(path: string, pluckPaths: string | readonly string[]): Record<string, unknown[]>
  groupBy(path: string, pluckPaths?: string | readonly string[]): Record<string, unknown[]> {
    const groups = Object.create(null) as Record<string, Entry[]>
    for (const entry of this.entries) (groups[String(this.read(entry, path))] ??= []).push(entry)
    if (pluckPaths === undefined) return groups
    const plucked = Object.create(null) as Record<string, unknown[]>
    for (const key in groups) plucked[key] = this.with(groups[key]!).pluck(pluckPaths as string)
    return plucked
  }

  groupByCount(path: string): Record<string, number> {
    const counts = Object.create(null) as Record<string, number>
    for (const [key, entries] of Object.entries(this.groupBy(path))) counts[key] = entries.length
    return counts
  }

  /** Fills a list that a screen holds with these entries. */
  replace(target: Entry[]): void {
    target.length = 0
    for (const entry of this.entries) target.push(entry)
  }

  private with(entries: readonly Entry[]): StoreResults<Entry> {
    return new StoreResults(entries, this.meta)
  }

  private read(entry: Entry, path: string): unknown {
    if (path.startsWith('meta:')) return this.meta.get((entry as StoredRecord).id)?.[path.slice(5)]
    let value: unknown = entry
    for (const step of path.split('.')) {
      if (value == null) return value
      value = (value as Record<string, unknown>)[step]
    }
    return value
  }
}
