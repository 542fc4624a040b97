/** Whether two values are the same, or lists and plain objects with equal content. */
export function isEqual(a: unknown, b: unknown): boolean {
  // Unlike ===, this takes NaN as equal to itself, and 0 and -0 as different.
  if (Object.is(a, b)) return true
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b) return false
  // Dates are not plain and would be refused below, so they are compared by time first.
  if (a instanceof Date && b instanceof Date) return a.getTime() === b.getTime()
  if (!isPlain(a) || !isPlain(b) || Array.isArray(a) !== Array.isArray(b)) return false
  const keys = Object.keys(a)
  // With equal counts, hasOwn still tells { a: undefined } from { b: undefined }.
  return (
    keys.length === Object.keys(b).length &&
    keys.every((key) => Object.hasOwn(b, key) && isEqual(a[key as never], b[key as never]))
  )
}

function isPlain(x: object): boolean {
  const prototype: unknown = Object.getPrototypeOf(x)
  return Array.isArray(x) || prototype === Object.prototype || prototype === null
}
