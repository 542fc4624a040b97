/*
 * Carries out what the user does on a menu row: pressing it or one of its buttons, ticking a
 * checkbox, submitting a value. The spec's callback runs first, then its flags decide whether the
 * menu goes back, resets, closes or stays, and last the rows are refreshed. All state lives in the
 * Menu that is passed in.
 */
import { openerName, type ItemSpec, type MenuItem } from './items'
import { isOutOfReach, type Menu } from './Menu'
import type { MenuItemButton } from './types'

type AnyFunction = (...args: unknown[]) => unknown

/** Rows read plain records: they look again after everything that may have changed one. */
function refreshAfter(menu: Menu, result: unknown): void {
  menu.refreshRows()
  // A promise brings a second refresh once it settles, by failure too. `refreshRows` is handed
  // over detached, so it has to work without `this`.
  if (result instanceof Promise) result.then(menu.refreshRows, menu.refreshRows)
}

/** Whether the row is greyed. */
export const isDisabled = ({ spec }: MenuItem): boolean => isOutOfReach(spec) || !!spec.disabled?.()

/**
 * Unlike `isDisabled`, this passes the picked value on, so one colour can be refused while its row
 * is not greyed.
 */
const isRefused = (spec: ItemSpec, args: unknown[]): boolean =>
  isOutOfReach(spec) ||
  !!spec.disabled?.(...args) ||
  (!spec.enableActionOnselected && !!spec.selected?.(...args))

type AfterAction = Pick<ItemSpec, 'backAfterAction' | 'resetAfterAction' | 'noCloseAfterAction'>

/** What follows an action. */
export function leave(menu: Menu, after: AfterAction): void {
  if (after.backAfterAction) menu.back()
  else if (after.resetAfterAction) menu.reset()
  else if (!after.noCloseAfterAction) menu.host.close()
}

/** The same, once a write has succeeded, unless the user has gone to another panel meanwhile. */
export function leaveAfter(menu: Menu, after: AfterAction, result: unknown): void {
  // Held before waiting: if another panel is shown when the result arrives, the menu stays where
  // the user took it. So it does after false or a rejection.
  const { shown } = menu
  Promise.resolve(result).then(
    (outcome) => outcome !== false && menu.shown === shown && leave(menu, after),
    () => {},
  )
}

export function openSubmenu(menu: Menu, item: MenuItem, event?: Event): void {
  event?.stopPropagation()
  if (item.submenu) menu.forward(item.submenu)
}

/** Runs the action of an item; `args` are what its type adds: a colour, an icon, a picture or a file. */
export function runAction(menu: Menu, item: MenuItem, event: Event, ...args: unknown[]): unknown {
  event.stopPropagation()
  const { spec } = item
  if (item.opensSubmenu) return isDisabled(item) ? undefined : openSubmenu(menu, item)
  if (!spec.action || isRefused(spec, args)) return
  const result = (spec.action as AnyFunction)(event, ...args, spec, menu.host.params())
  leave(menu, spec)
  refreshAfter(menu, result)
  return result
}

export function pressButton(menu: Menu, item: MenuItem, button: MenuItemButton, event: Event): unknown {
  event.stopPropagation()
  if (button.disabled?.()) return
  if (button.action === 'action') return runAction(menu, item, event)
  if (typeof button.action === 'string') {
    // A name other than that of the item's own opener does nothing.
    return button.action === openerName(item.spec) ? openSubmenu(menu, item) : undefined
  }
  const result = button.action(event, item.spec, menu.host.params())
  // The button's own flags count here, not those of its item.
  leave(menu, { backAfterAction: button.backAfterAction, noCloseAfterAction: button.noCloseAfterAction })
  refreshAfter(menu, result)
  return result
}

export const isChecked = ({ value }: ItemSpec): boolean => !!(typeof value === 'function' ? value() : value)

export function toggle(menu: Menu, { spec }: MenuItem, event: Event): void {
  event.stopPropagation()
  if (!spec.checkbox || spec.isDisabled) return
  const result = spec.toggle(!isChecked(spec), spec, menu.host.params())
  if (spec.closeAfterToggle) menu.host.close()
  refreshAfter(menu, result)
}

export type TypedValue = string | number | null

export function submit(menu: Menu, { spec }: MenuItem, value: TypedValue): unknown {
  const send = spec.submit as AnyFunction | undefined
  const result = spec.content ? send?.(value) : send?.(value, spec, menu.host.params())
  // Closing doesn't wait for the result, whereas `afterSubmit` does.
  if (spec.closeAfterSubmit) menu.host.close()
  else if (spec.afterSubmit) leaveAfter(menu, spec.afterSubmit, result)
  refreshAfter(menu, result)
  return result
}
