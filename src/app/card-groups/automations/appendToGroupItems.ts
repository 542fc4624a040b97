/*
 * Offers the groups of a board as targets of 'append_to_group' automations. A pick becomes a
 * cardGroupActions.addAction call on the group that carries the automation. The same options are
 * used by the field editors in setAttributeItems, so group picks made there take this path too.
 */
import type { MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { Injectable, services } from '@/app/registry'
import type { CardGroup } from '@/services/records'
import type { GroupsMenuOptions } from '../menus/groupsMenuFactory'
import type { ActionMenuItemFactory, AutomationPlace } from './actionMenuItemFactory'

/** For a menu of groups in which a pick has cards join that group too. */
export function appendingPicks({ group, parent }: AutomationPlace): GroupsMenuOptions {
  const { cardGroupActions, cardGroupTypeStore } = services
  const toggled = ({ id, title, type_id }: CardGroup) => {
    const group_type = { id: type_id, name: cardGroupTypeStore.tryGet(type_id)?.name }
    void cardGroupActions.addAction(group, 'append_to_group', { group: { id, name: title, group_type } })
  }
  // Both callbacks are one function, so a pick adds an automation whether the menu reports it as
  // toggled or as relocated.
  return { card: null, parent, backAfterToggle: false, resetAfterToggle: true, toggled, relocated: toggled }
}

export class AppendToGroupItems extends Injectable('groupTypesMenuFactory') implements ActionMenuItemFactory {
  getCreatorMenuItem(place: AutomationPlace): MenuItemSpec {
    const menu = this.groupTypesMenuFactory.get({ ...appendingPicks(place), handleCardRelocate: false })
    return { label: _('Add to group'), submenu: menu.config, options: menu.options, resetAfterAction: true }
  }

  /** These can only be removed. */
  getEditorMenuItem(): undefined {}
}
