import type { FieldValue } from '../../src/services/records.ts'

/** What a field value is called where it stands for itself: in lists of groups, and in tables. */
export function labelsOf({ type, value }: Pick<FieldValue, 'type' | 'value'>): string[] {
  if (value === null || value === undefined) return []
  if (type === 'bool') return [value ? 'Yes' : 'No']
  if (type === 'date') {
    const { start, end } =
      typeof value === 'object'
        ? (value as Record<'start' | 'end', string | null>)
        : { start: null, end: value as string }
    return [start ? `${start} – ${end}` : String(end)]
  }
  if (type === 'likes') return [String((value as { points: number }).points)]
  if (type === 'card') return [(value as [number, string])[1]]
  if (!Array.isArray(value)) return typeof value === 'string' || typeof value === 'number' ? [`${value}`] : []
  if (type === 'url') return [value.join(' ')]
  return value.map((entry: unknown) => {
    // Choices are [value, label]; labels and indicators are [text, colour].
    if (Array.isArray(entry))
      return String(type === 'choice' || type === 'remote_choice' ? entry[1] : entry[0])
    const { display_name, title, name } = entry as Record<
      'display_name' | 'title' | 'name',
      string | undefined
    >
    return display_name ?? title ?? name ?? ''
  })
}
