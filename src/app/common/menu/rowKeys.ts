import type { MenuItem } from './items'

export interface Row {
  item: MenuItem
  key: number
}

const whatItIs = ({ type, spec }: MenuItem): string =>
  JSON.stringify([type, spec.label, spec.placeholder, spec.inputType, spec.content, spec.useAsFilter])

/** Records count by their ids. */
const brief = (value: unknown) =>
  value && typeof value === 'object' ? (value as { id?: unknown }).id : value

const whatItShows = ({ spec }: MenuItem): string =>
  JSON.stringify(
    [spec.icon, spec.defaultValue, ...Object.values<unknown>({ ...(spec.params as object) })].map(brief),
  )

/** Ways to recognise an item, the surest first. */
const likenesses: ((item: MenuItem) => string | undefined)[] = [
  (item) => whatItIs(item) + whatItShows(item),
  whatItIs,
  // A row that holds nothing but the focus keeps it when its label changes.
  ({ type }) => (type === 'default' || type === 'checkbox' ? type : undefined),
]

let count = 0

/** Factories make all items anew. Each one continues the row that it was before, with its typed text and its focus. */
export function continueRows(before: Row[], items: MenuItem[]): Row[] {
  const keys: (number | undefined)[] = []
  const free = new Set(before)
  for (const likeness of likenesses) {
    if (!free.size) break
    const alike = new Map<string | undefined, Row[]>()
    for (const row of free) {
      const name = likeness(row.item)
      if (alike.has(name)) alike.get(name)!.push(row)
      else if (name) alike.set(name, [row])
    }
    items.forEach((item, index) => {
      const row = keys[index] ? undefined : alike.get(likeness(item))?.shift()
      if (!row) return
      keys[index] = row.key
      free.delete(row)
    })
  }
  return items.map((item, index) => ({ item, key: keys[index] ?? ++count }))
}
