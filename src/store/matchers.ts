/** What matchers note about a record while it is tested; results can sort by it ("meta:position"). */
export type Meta = Record<string, unknown>

export type Matcher<Value = unknown> = (value: Value, meta: Meta) => boolean

/** Values and matchers by property; a plain value must be equal in type and value. */
export type PropertyFilters<R> = { [Property in keyof R]?: R[Property] | Matcher<R[Property] | undefined> }

/** A test of the whole record, or of some of its properties. */
export type Filters<R> = Matcher<R> | PropertyFilters<R>

/** Filters of a nested object, whose type is not known here. */
type ObjectFilters = Matcher<never> | Record<string, unknown>

const isMatcher = (x: unknown): x is Matcher => typeof x === 'function'

/** The filter language, and the matchers to build filters of. `StoreQuery` offers them all as its own. */
export class Matchers {
  /** Filters that hold where both hold. Of two values for one property, the one of `b` counts. */
  static mergeFilters<R>(a?: Filters<R> | null, b?: Filters<R> | null): Filters<R> | undefined {
    if (!a || !b) return a ?? b ?? undefined
    if (!isMatcher(a) && !isMatcher(b)) return { ...a, ...b }
    return (record, meta) => Matchers.matchObject(record, a, meta) && Matchers.matchObject(record, b, meta)
  }

  static matchValue(value: unknown, cmp: unknown, meta: Meta = {}): boolean {
    return isMatcher(cmp) ? cmp(value, meta) : value === cmp
  }

  static matchObjectProperty(record: object, property: string, cmp: unknown, meta: Meta = {}): boolean {
    const value = (record as Record<string, unknown>)[property]
    return isMatcher(cmp) ? cmp(value, meta) : value !== undefined && value === cmp
  }

  static matchObject<R>(record: R, filters: Filters<R> | ObjectFilters, meta: Meta = {}): boolean {
    if (isMatcher(filters)) return filters(record, meta)
    for (const property in filters) {
      const cmp = (filters as Record<string, unknown>)[property]
      if (!Matchers.matchObjectProperty(record as object, property, cmp, meta)) return false
    }
    return true
  }

  static matchArray<T>(list: readonly T[] | null | undefined, cmp: (element: T) => unknown): boolean {
    return !!list && list.some((element) => cmp(element))
  }

  static any(values: readonly unknown[]): Matcher {
    const set = new Set(values)
    return (value) => set.has(value)
  }

  static objMatch(filters: ObjectFilters): Matcher {
    return (value, meta) => value != null && Matchers.matchObject(value, filters, meta)
  }

  static arrayMatch(cmp: unknown): Matcher {
    return (value, meta) =>
      Array.isArray(value) && value.some((element) => Matchers.matchValue(element, cmp, meta))
  }

  static arrayOfObjMatch(filters: ObjectFilters): Matcher {
    return Matchers.arrayMatch(Matchers.objMatch(filters))
  }

  static not(cmp: unknown): Matcher {
    return (value, meta) => !Matchers.matchValue(value, cmp, meta)
  }

  static and(...cmps: unknown[]): Matcher {
    return (value, meta) => cmps.every((cmp) => Matchers.matchValue(value, cmp, meta))
  }

  static or(...cmps: unknown[]): Matcher {
    return (value, meta) => cmps.some((cmp) => Matchers.matchValue(value, cmp, meta))
  }

  static neq(other: unknown): Matcher {
    return (value) => value !== other
  }

  static contains(part: unknown): Matcher {
    return (value) =>
      Array.isArray(value)
        ? value.includes(part)
        : typeof value === 'string' && typeof part === 'string' && value.includes(part)
  }

  static optional(cmp: unknown): Matcher {
    return (value, meta) => value === undefined || cmp === undefined || Matchers.matchValue(value, cmp, meta)
  }

  /** Equal texts, or equal but for letter case and spaces. */
  static matchStringFuzzy(text: string): Matcher {
    const lower = text.toLowerCase()
    const trimmed = lower.trim()
    const closed = lower.replaceAll(' ', '')
    return (value) => {
      if (typeof value === 'number') return String(value) === text
      if (typeof value !== 'string') return false
      const other = value.toLowerCase()
      return other === lower || other.trim() === trimmed || other.replaceAll(' ', '') === closed
    }
  }

  static readonly isDefined: Matcher = (value) => value !== undefined
  static readonly isUndefined: Matcher = (value) => value === undefined
  static readonly isNull: Matcher = (value) => value == null
  static readonly notNull: Matcher = (value) => value != null
  static readonly isTruthy: Matcher = (value) => !!value
  static readonly isFalsy: Matcher = (value) => !value
}
