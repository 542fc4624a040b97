/*
 * Decides which factory handles an action type, and gathers the entries of the menu for adding
 * automations. The panel asks cardActionTypesMenuItemsFactory for the editor of an existing
 * automation, and CardActionTypesMenuFactory asks it for the entry of each type in the store.
 */
import type { MenuItemSpec } from '@/app/common/menu'
import { Injectable, services } from '@/app/registry'
import type { ActionMenuItemFactory, AutomationPlace } from './actionMenuItemFactory'

declare module '@/app/registry' {
  interface Services {
    cardActionTypesMenuFactory: CardActionTypesMenuFactory
    cardActionTypesMenuItemsFactory: typeof cardActionTypesMenuItemsFactory
    appendToGroupCardActionMenuItemFactory: ActionMenuItemFactory
    defaultCardActionTypeMenuItemFactory: ActionMenuItemFactory
    setAttributeCardActionMenuItemFactory: ActionMenuItemFactory
  }
}

export const cardActionTypesMenuItemsFactory = {
  get(actionName: string): ActionMenuItemFactory {
    if (actionName === 'set_attribute') return services.setAttributeCardActionMenuItemFactory
    if (actionName === 'append_to_group') return services.appendToGroupCardActionMenuItemFactory
    // Any other name gets the generic form, so a further action type needs no branch here.
    return services.defaultCardActionTypeMenuItemFactory
  },
}

/** The kinds of automations that can be added to a group. */
export class CardActionTypesMenuFactory extends Injectable(
  'cardActionTypesMenuItemsFactory',
  'cardActionTypeStore',
) {
  get(place: AutomationPlace): { config: MenuItemSpec[] } {
    return { config: this.getItems(place) }
  }

  getItems(place: AutomationPlace): MenuItemSpec[] {
    // A type without an entry is dropped, such as 'set_attribute' when no field qualifies.
    return this.cardActionTypeStore
      .query()
      .toArray()
      .flatMap(
        (type) => this.cardActionTypesMenuItemsFactory.get(type.name).getCreatorMenuItem(place, type) ?? [],
      )
  }
}
