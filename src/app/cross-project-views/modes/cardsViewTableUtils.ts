/*
 * Bundles the table's own column rules, unchanged, into one object typed as a service.
 */
import { deleteColumn, isColumnDeletable, isColumnEditable } from '@/app/view-modes/table/head/columnRules'

declare module '@/app/registry' {
  interface Services {
    cardsViewTableUtils: typeof cardsViewTableUtils
  }
}

export const cardsViewTableUtils = { isColumnEditable, isColumnDeletable, deleteColumn }
