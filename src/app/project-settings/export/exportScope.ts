import type { Id } from '@/services/records'

/** What the opener of the export dialog proposes. */
export interface ExportScope {
  filter?: string | null
  /** The ids of the columns; all without them. */
  attributes?: Id[]
  /** The id of the card whose children are meant. */
  parent?: Id | null
  includeDescendants?: boolean
}

export function exportCondition({ filter, parent }: ExportScope): string {
  if (!parent) return filter ?? ''
  return filter ? `parent=${parent} AND (${filter})` : `parent=${parent}`
}
