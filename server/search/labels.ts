import type { FieldValue } from '../../src/services/records.ts'
import { fieldTypes } from '../cards/rules/fieldTypes/table.ts'

/** What a field value is called where it stands for itself: in lists of groups, and in tables. */
export function labelsOf({ type, value }: Pick<FieldValue, 'type' | 'value'>): string[] {
  if (value === null || value === undefined) return []
  const labels = fieldTypes[type]?.labels
  if (labels) return labels(value as never)
  if (!Array.isArray(value)) return typeof value === 'string' || typeof value === 'number' ? [`${value}`] : []
  return value.map((entry: unknown) => {
    // Labels and indicators are [text, colour].
    if (Array.isArray(entry)) return String(entry[0])
    const { display_name, title, name } = entry as Record<
      'display_name' | 'title' | 'name',
      string | undefined
    >
    return display_name ?? title ?? name ?? ''
  })
}
