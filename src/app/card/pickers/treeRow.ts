/** One line of a tree. */
export interface TreeRow {
  key: string
  /** From 1. */
  level: number
  /** Absent on rows that have none below them. */
  isOpen?: boolean
  isBusy?: boolean
  isDisabled?: boolean
}
