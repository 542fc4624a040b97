/*
 * Renames what a saved view refers to, by copying it through JSON: the reviver hands whole queries
 * to one given function and single names to another. The view passed in stays unchanged.
 */
import type { GroupBySpec, View } from '@/services/records'
import type { Renaming } from './renamed'

/** Of a field or context. */
export const nameNow = (name: string, renamings: readonly Renaming[]): string =>
  renamings.find(({ kind, from }) => (kind === 'field' || kind === 'context') && from === name)?.to ?? name

interface Names {
  query: (text: string) => string
  name: (name: string) => string
}

const queries = ['filter', 'query', 'value_query', 'total_query']

/** Views name things in many places, also in the widgets of dashboards. */
export function renamedView<Some extends Partial<View>>(view: Some, { query, name }: Names): Some {
  // The reviver runs from the innermost values outwards, so widgets nested at any depth are
  // covered by the same key checks.
  return JSON.parse(JSON.stringify(view), (key, value: unknown) => {
    if (typeof value === 'string' && queries.includes(key)) return query(value)
    // Only the part after "name:" is a name: "name:Cost" can become "name:Budget", while other
    // groupings stay as they are.
    if (typeof value === 'string' && key === 'group_by')
      return value.replace(/(?<=^name:).+/s, (field) => name(field))
    if (Array.isArray(value) && key === 'visible_attributes') return (value as string[]).map(name)
    if (value && key === 'columnWidths')
      return Object.fromEntries(
        Object.entries(value).map(([field, width]) => [name(field), width as unknown]),
      )
    // Strings, numbers and null get here too; the optional access lets them pass through
    // unchanged.
    const spec = value as GroupBySpec | null
    return spec?.type === 'name' ? { ...spec, id: name(String(spec.id)) } : value
  }) as Some
}
