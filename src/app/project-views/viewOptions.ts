import type { OrderBy } from '@/app/card/store/cardUtils'

declare module '@/app/project/board/boardScope' {
  interface ViewModeOptions {
    /** Names of fields and group types, and "__ref__" and the like; absent: all. */
    visible_attributes?: string[]
    showUngroupedCards?: boolean
    showProgress?: boolean
    hideEmptyGroups?: boolean
    /** For lists that have no order of their own. */
    order_by?: OrderBy
    /** Of the columns of a table, by their names. */
    columnWidths?: Record<string, number>
    /** Columns share the width that is left. */
    stretched?: boolean
    stacked?: boolean
    /** The date fields of a calendar; absent: all. */
    active_date_attr_ids?: number[]
    displayDensity?: 'compact' | 'large' | null
    swimlanes_fixed_height?: boolean
  }
}
