import { isEqual } from '@/store/isEqual'

export interface Versions<Value> {
  /** As it was when the editing began. */
  original: Value
  edited: Value
  /** As it is stored now. */
  stored: Value
}

export type Edits<Values> = Omit<Versions<Values>, 'stored'>

/** What the user has changed in a form. */
export function changesOf<Values extends object>({ original, edited }: Edits<Values>): Partial<Values> {
  const names = Object.keys({ ...original, ...edited }) as (keyof Values & string)[]
  const changed = names.filter((name) => !isEqual(edited[name], original[name]))
  return Object.fromEntries(changed.map((name) => [name, edited[name]])) as Partial<Values>
}

/** The same, laid over what others have done meanwhile to the lists and options that the user has changed, too. */
export function changesOver<Values extends object>({ original, edited, stored }: Versions<Values>) {
  const changes = changesOf({ original, edited })
  for (const name of Object.keys(changes) as (keyof Values & string)[]) {
    const versions = { original: original[name], edited: edited[name], stored: stored[name] }
    changes[name] = laidOver(versions, name === 'options') as Values[typeof name]
  }
  return changes
}

const keyOf = (item: unknown) => (typeof item === 'object' ? (item as { id?: unknown } | null)?.id : item)

function laidOver({ original, edited, stored }: Versions<unknown>, areOptions: boolean): unknown {
  if (Array.isArray(original) && Array.isArray(edited) && Array.isArray(stored)) {
    const lists: Versions<unknown[]> = { original, edited, stored }
    const hasKeys = [...lists.original, ...lists.stored].every((item) => keyOf(item) !== undefined)
    return hasKeys ? mergeEdits(lists, (a, b) => keyOf(a) === keyOf(b)) : edited
  }
  if (!areOptions || !original || !edited || !stored) return edited
  return { ...stored, ...changesOver<object>({ original, edited, stored }) }
}

/**
 * For a list that is saved whole: the user's changes, laid over whatever has been added, changed or removed since
 * the form opened. Where both changed the same of an item, the user's version holds.
 */
export function mergeEdits<Item>(
  { original, edited, stored }: Versions<readonly Item[]>,
  isSame: (a: Item, b: Item) => boolean,
): Item[] {
  const find = (list: readonly Item[], item: Item) => list.find((other) => isSame(item, other))
  function merged(item: Item): Item[] {
    const [before, theirs] = [find(original, item), find(stored, item)]
    if (isEqual(item, before)) return theirs === undefined ? [] : [theirs]
    if (!before || !theirs || typeof item !== 'object') return [item]
    const versions = { original: before, edited: item, stored: theirs } as Versions<object>
    return [{ ...theirs, ...changesOver(versions) }]
  }
  return [...edited.flatMap(merged), ...stored.filter((item) => !find(original, item) && !find(edited, item))]
}

/**
 * Earlier tries may have saved new items, though their answers got lost. These items get their ids, also when the user
 * has changed them since. One that was removed counts as an original one, so that it goes.
 */
export function recognizeSaved<Item extends { id?: unknown; type?: string }>(
  { original, edited, stored }: Versions<readonly Item[]>,
  tried: readonly Item[],
  isSaved: (stored: Item, item: Item) => boolean,
): Edits<Item[]> {
  const known = new Set([...original, ...edited].map(({ id }) => id))
  const unknown = stored.filter(({ id }) => !known.has(id))
  const recognized = [...edited]
  const removed: Item[] = []

  const take = (item: Item) => {
    const place = unknown.findIndex((one) => (item.id ? one.id === item.id : isSaved(one, item)))
    return place < 0 ? [] : unknown.splice(place, 1)
  }
  const identify = (place: number, { id }: Item) => (recognized[place] = { ...recognized[place], id })
  edited.forEach((item, place) => take(item).forEach((saved) => identify(place, saved)))
  for (const former of tried.flatMap(take)) {
    const place = recognized.findIndex(({ id, type }) => !id && type === former.type)
    if (place < 0) removed.push(former)
    else identify(place, former)
  }
  return { original: [...original, ...removed], edited: recognized }
}
