/*
 * Offers the orderings of a card list: the dragged order, built-in fields, the board's sortable
 * attributes and a switch for the direction. Nothing is stored here. Each pick is told to
 * `orderByChanged` as a value and a direction, and the marks come from the `orderBy` the caller
 * passes in, so the caller must build the items again with the new value.
 */
import type { OrderBy } from '@/app/card/store/cardUtils'
import type { MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'

declare module '@/app/registry' {
  interface Services {
    orderByMenuFactory: OrderByMenuFactory
  }
}

export interface OrderByMenuOptions {
  /** None while the cards stand as they were dragged. */
  orderBy?: OrderBy | null
  orderByChanged?: (value: OrderBy['value'] | null, reverse: boolean) => void
  /** False: the dragged order cannot be chosen. */
  enableCustomPosition?: boolean
}

/**
 * The first part is handed to the caller as it stands; only the label is for display.
 */
type Ordering = [value: OrderBy['value'], label: string]

const builtIn = (): Ordering[] => [
  ['ref', _('Reference')],
  ['title', _('Title')],
  ['state', _('State')],
  ['nb_children', _('Number of sub-cards')],
  ['created_at', _('Creation date')],
  ['-updated_at', _('Last modification date')],
]

/** Asks how the cards of one list are ordered; the caller keeps the answer. */
export class OrderByMenuFactory extends Injectable('boardContext') {
  get(options: OrderByMenuOptions): { config: () => () => MenuItemSpec[] } {
    return { config: () => () => this.getItems(options) }
  }

  getItems({ orderBy, orderByChanged, enableCustomPosition }: OrderByMenuOptions): MenuItemSpec[] {
    // Without an ordering the direction counts as not reversed.
    const reverse = !!orderBy?.reverse
    const itemOf = ([value, label]: Ordering): MenuItemSpec => ({
      label,
      selected: () => orderBy?.value === value,
      // A new field keeps the direction: from `ref` reversed, picking Title tells `('title',
      // true)`.
      action: () => orderByChanged?.(value, reverse),
    })
    const byField = this.fieldOrderings().map(itemOf)
    return [
      {
        label: _('Custom ordering'),
        selected: () => !orderBy,
        // Only an explicit false disables this; left out, the dragged order can be chosen.
        disabled: () => enableCustomPosition === false,
        // The dragged order has no direction, so reverse is dropped along with the field.
        action: () => orderByChanged?.(null, false),
      },
      { desc: _('Drag & drop to re-order cards') },
      '--',
      ...builtIn().map(itemOf),
      ...(byField.length ? ['--' as const, ...byField] : []),
      '--',
      {
        label: _('Reverse'),
        selected: () => reverse,
        enableActionOnselected: true,
        // Without a field there is nothing to turn round, and the caller hears nothing.
        action: () => orderBy && orderByChanged?.(orderBy.value, !reverse),
      },
    ]
  }

  private fieldOrderings(): Ordering[] {
    // The attributes come from the active board's model store, so without an active board only the
    // built-in orderings are listed.
    if (!this.boardContext.isActive()) return []
    return [...this.boardContext.getModelStore().getSortableAttributes()].map(({ id, name }) => [id, name])
  }
}
