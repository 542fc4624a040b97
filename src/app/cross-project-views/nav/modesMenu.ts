/*
 * Builds the entries for switching how a view shows its cards. `getMenu` wraps what `getMenuItems`
 * derives from the registered modes, leaving out `report`. A choice goes to the caller's
 * `onChange` as the whole mode, and the view itself isn't changed here.
 */
import type { MenuItemSpec, MenuSpec } from '@/app/common/menu'
import { Injectable } from '@/app/registry'
import type { View } from '@/services/records'
import type { CardsViewModeDescriptor } from '../modes/cardsViewModes'

declare module '@/app/registry' {
  interface Services {
    cardsViewModesMenu: ModesMenu
  }
}

type OnMode = (mode: CardsViewModeDescriptor) => void

/** The ways to show the same cards. A dashboard is none of them. */
export class ModesMenu extends Injectable('cardsViewModes', 'cardsViewsUtils') {
  getMenuItems(view: Pick<View, 'mode'>, onChange: OnMode): MenuItemSpec[] {
    const current = this.cardsViewsUtils.getViewModeFromView(view)
    return this.cardsViewModes
      .get()
      .filter(({ name }) => name !== 'report')
      .map((mode) => ({
        label: mode.title,
        icon: mode.icon,
        color: mode.color,
        // `current` was looked up when the entries were built, so a later change of mode shows
        // once they are built anew.
        selected: () => mode.name === current.name,
        action: () => onChange(mode),
      }))
  }

  getMenu(view: Pick<View, 'mode'>, onChange: OnMode): MenuSpec {
    return { config: this.getMenuItems(view, onChange) }
  }
}
