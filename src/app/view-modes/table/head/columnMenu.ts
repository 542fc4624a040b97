/*
 * Builds the menu of a column header from the column and its host, in a fixed order: sorting,
 * editing, moving, hiding, deleting. Helpers whose entries do not apply return an empty list, so
 * the parts can simply be spread together; hiding is always offered. The sorting and editing parts
 * bring their own separator, which therefore vanishes with them.
 */
import { moveItems } from '@/app/common/drag'
import type { MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import { isContext, namesOf } from '../columnLists'
import type { TableColumn, TableHost } from '../tableHost'
import { contextOf, deleteColumn, fieldSetOf, isColumnDeletable, isColumnEditable } from './columnRules'

/**
 * Undefined when the table is not ordered by this column, so that neither order entry shows as
 * selected.
 */
export function directionOf({ id }: TableColumn, { order }: TableHost) {
  if (order?.by?.value === id) return order.by.reverse ? 'descending' : 'ascending'
}

function orderItems(column: TableColumn, host: TableHost): MenuItemSpec[] {
  const { order } = host
  if (!order) return []
  const item = (label: string, icon: string, reverse: boolean): MenuItemSpec => ({
    label,
    icon,
    selected: () => directionOf(column, host) === (reverse ? 'descending' : 'ascending'),
    enableActionOnselected: true,
    action: () => order.toggle({ value: column.fields[0].id, reverse }),
  })
  return [
    item(_('Order ascending'), 'sort-amount-asc', false),
    item(_('Order descending'), 'sort-amount-desc', true),
    { label: '--' },
  ]
}

function editItems(
  { fields }: TableColumn,
  { managed, board }: TableHost,
  rename: () => void,
): MenuItemSpec[] {
  // A column that merges several fields of one name stops here, so the first field below is the
  // only one.
  if (!managed || !isColumnEditable(fields, managed)) return []
  const [field] = fields
  const items: MenuItemSpec[] = [{ label: _('Rename'), action: rename }]
  const type = contextOf(field)
  // A context gets its settings only with a board and a known type; otherwise Rename stands alone.
  if (!isContext(field)) {
    const action = () => services.attributeOptionsModal.open(managed, fieldSetOf(field, managed), field)
    items.push({ label: _('Field options'), action })
  } else if (board && type) {
    const action = () => services.cardGroupTypeGroupsModal.open(type, board)
    items.push({ label: _('Context settings'), action })
  }
  return [...items, { label: '--' }]
}

const placeItems = ({ name }: TableColumn, host: TableHost): MenuItemSpec[] =>
  host.canMoveColumns
    ? moveItems(name, {
        axis: 'x',
        // Names are listed once, so columns that share a name count as one place in the order.
        items: () => namesOf(host.columns),
        apply: (names) => host.moveColumns(names),
      })
    : []

function deleteItems({ fields }: TableColumn, { managed }: TableHost): MenuItemSpec[] {
  // This also turns away a missing workspace, which `managed` may be.
  if (!isColumnDeletable(fields, managed)) return []
  const [field] = fields
  const action = () => deleteColumn(fields, managed)
  if (!isContext(field)) return [{ label: _('Delete field'), action }]
  // A context whose type is not found reads as one to disable.
  return [
    { label: contextOf(field)?.is_project_specific ? _('Delete context') : _('Disable context'), action },
  ]
}

export const columnMenuItems = (column: TableColumn, host: TableHost, rename: () => void): MenuItemSpec[] => [
  ...orderItems(column, host),
  ...editItems(column, host, rename),
  ...placeItems(column, host),
  { label: _('Hide column'), action: () => host.hideColumn(column.name) },
  ...deleteItems(column, host),
]
