import type { Attribute } from '@/services/records'
import { isEqual } from '@/store'
import { sameList } from '../groups/sameList'
import type { TableColumn } from './tableHost'

export const isContext = (field: Attribute): boolean => 'auto_group_type_attribute' in field

export const namesOf = (columns: readonly { name: string }[]): string[] => [
  ...new Set(columns.map(({ name }) => name)),
]

/** The columns of these names, in the order of the names. */
export const columnsNamed = (columns: readonly TableColumn[], names: readonly string[]): TableColumn[] =>
  [...new Set(names)].flatMap((name) => columns.filter((column) => column.name === name))

/** Names without a column stay where they are: other modes read the same list, and other cards may offer them. */
export function reordered(names: readonly string[], shown: readonly string[]): string[] {
  const next = [...shown]
  return [...new Set(names)].map((name) => (shown.includes(name) ? next.shift()! : name))
}

/** Columns that are as before stay the same objects, so that no row is drawn again for them. */
export function sameColumns(
  former: readonly TableColumn[] | undefined,
  next: readonly TableColumn[],
): readonly TableColumn[] {
  const held = (column: TableColumn) =>
    former?.find(
      ({ id, label, fields }) => id === column.id && label === column.label && isEqual(fields, column.fields),
    )
  return sameList(
    former,
    next.map((column) => held(column) ?? column),
  )
}
