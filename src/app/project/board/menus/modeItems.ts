/*
 * Finds the view modes of a category and turns a mode into a menu row. The row is marked by
 * comparing mode names, and asks the board context each time, so the mark follows the board.
 */
import type { MenuItemSpec } from '@/app/common/menu'
import type { ViewModeDescriptor } from '@/app/project-views/projectViewModes'
import { services } from '@/app/registry'

export const modesOf = (category: string): ViewModeDescriptor[] =>
  services.projectViewModes.get().filter((mode) => mode.category === category)

/** Switches the open board to the mode. */
export function modeItem({ name, title, icon }: ViewModeDescriptor, { big = false } = {}): MenuItemSpec {
  const { boardContext } = services
  return {
    label: title,
    icon,
    big,
    selected: () => boardContext.getViewMode()?.name === name,
    action: () => boardContext.setViewMode(name),
  }
}
