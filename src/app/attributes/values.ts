import type { FieldOwner } from './descriptor'
import type { FieldValue } from '@/services/records'

const collator = new Intl.Collator()

/** Texts as people sort them, all else by size. */
export function cmp(a: unknown, b: unknown): number {
  if (typeof a === 'string') return collator.compare(a, String(b))
  const [left, right] = [a, b] as [number, number]
  return Number(left > right) - Number(left < right)
}

export const compareValues = (_a: FieldOwner, a?: FieldValue, _b?: FieldOwner, b?: FieldValue): number =>
  cmp(a?.value, b?.value)

/** Whether there is nothing to show. A no, a zero and an empty list say something. */
export const isEmptyValue = (value: unknown): boolean =>
  value === null || value === undefined || (typeof value === 'string' && !value.trim())

type KeyOf = (item: unknown) => unknown

// Ids and choices may arrive as numbers or as their text.
const indexByKey = (held: unknown[], key: unknown, keyOf: KeyOf): number =>
  held.findIndex((item) => String(keyOf(item)) === String(key))

/** Takes out the first item with the key of the given one, which may be another copy. */
export const popBy =
  (keyOf: KeyOf) =>
  (held: unknown[], item: unknown): void => {
    const index = item ? indexByKey(held, keyOf(item), keyOf) : -1
    if (index >= 0) held.splice(index, 1)
  }

/** Puts the item in the place of the one with its key, or at the end. */
export const appendBy =
  (keyOf: KeyOf) =>
  (held: unknown[], item: unknown): void => {
    const index = indexByKey(held, keyOf(item), keyOf)
    held.splice(index < 0 ? held.length : index, 1, item)
  }

export const idOf = (item: unknown): unknown => (item as { id: unknown }).id
export const firstOf = (item: unknown): unknown => (item as unknown[])[0]
