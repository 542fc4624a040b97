import { Matchers, type Filters, type Meta, type PropertyFilters } from './matchers'
import type { StoreData, StoredRecord } from './storeData'
import { StoreResults } from './storeResults'

/** Asks a store for records. Plain values of indexed properties are looked up instead of compared. */
export class StoreQuery<R extends StoredRecord, Entry = R> extends Matchers {
  readonly filters?: Filters<R>

  constructor(
    private readonly data: StoreData<R>,
    filters?: Filters<R> | StoreQuery<R, unknown> | null,
    private readonly processor?: (record: R) => Entry,
  ) {
    super()
    this.filters = (filters instanceof StoreQuery ? filters.filters : filters) ?? undefined
  }

  /** The indexed properties that the filters can use. */
  whichIndexes(): string[] {
    const { filters } = this
    if (!filters || typeof filters === 'function') return []
    return this.data.indexProperties.filter((property) => {
      const cmp = filters[property as keyof R]
      return cmp !== undefined && typeof cmp !== 'function'
    })
  }

  execute(): StoreResults<Entry> {
    const { data, filters, processor } = this
    let records: R[]
    let meta: Map<unknown, Meta> | undefined
    if (!filters) records = data.all()
    else if (typeof filters === 'function') records = data.all().filter((record) => filters(record, {}))
    else {
      const indexed = this.whichIndexes()
      records = indexed.length ? this.lookUp(filters, indexed) : data.all()
      const remaining = Object.keys(filters).filter((property) => !indexed.includes(property))
      if (remaining.length) {
        meta = new Map()
        records = test(records, filters, remaining, meta)
      }
    }
    return new StoreResults(processor ? records.map(processor) : (records as unknown as Entry[]), meta)
  }

  /** The records that stand in the lists of all these properties, in the order of the first. */
  private lookUp(filters: PropertyFilters<R>, indexed: string[]): R[] {
    const [first, ...others] = indexed.map((property) =>
      this.data.lookUp(property, filters[property as keyof R]),
    )
    let records = first ? [...first] : []
    for (const list of others) records = records.filter((record) => list?.has(record))
    return records
  }
}

/** The records that match in these properties; what matchers note about them goes to `meta`. */
function test<R extends StoredRecord>(
  records: R[],
  filters: PropertyFilters<R>,
  properties: string[],
  meta: Map<unknown, Meta>,
): R[] {
  const wanted = properties.map((property) => [property, filters[property as keyof R]] as const)
  // Most matchers note nothing: one sheet serves for thousands of records, until something stands on it.
  let noted: Meta = {}
  return records.filter((record) => {
    const matches = wanted.every(([property, value]) =>
      Matchers.matchObjectProperty(record, property, value, noted),
    )
    if (!isBlank(noted)) {
      if (matches) meta.set(record.id, noted)
      noted = {}
    }
    return matches
  })
}

function isBlank(noted: Meta): boolean {
  for (const _ in noted) return false
  return true
}
