export interface Versions<Value> {
  /** As it was when the editing began. */
  original: Value
  edited: Value
  /** As it is stored now. */
  stored: Value
}

/**
 * For a list that is saved whole: the user's changes, laid over whatever has been added, changed or removed since
 * the form opened. Where both changed an item, the user's version holds.
 */
export function mergeEdits<Item>(
  { original, edited, stored }: Versions<readonly Item[]>,
  isSame: (a: Item, b: Item) => boolean,
): Item[] {
  const find = (list: readonly Item[], item: Item) => list.find((other) => isSame(item, other))
  const isUntouched = (item: Item) => JSON.stringify(item) === JSON.stringify(find(original, item))
  return [
    ...edited.flatMap((item) => (isUntouched(item) ? (find(stored, item) ?? []) : [item])),
    ...stored.filter((item) => !find(original, item) && !find(edited, item)),
  ]
}
