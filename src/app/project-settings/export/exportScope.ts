import { childrenTerm } from '@/app/common/vql'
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

export const exportCondition = ({ filter, parent }: ExportScope): string =>
  parent ? childrenTerm(parent, filter) : (filter ?? '')
