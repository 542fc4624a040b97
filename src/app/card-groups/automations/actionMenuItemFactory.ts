import type { MenuItemSpec, MenuPanelOptions } from '@/app/common/menu'
import type { Card, CardActionType, CardGroup, CardGroupAction, Project } from '@/services/records'

/** The group that carries an automation, with its board and its workspace. */
export interface AutomationPlace {
  group: CardGroup
  parent: Card
  project: Project
}

/** The panel that opens from the row of an automation. */
export interface AutomationEditor {
  submenu: MenuItemSpec[] | (() => MenuItemSpec[] | (() => MenuItemSpec[]))
  options?: MenuPanelOptions & { withTabs?: false }
}

/** How the automations of one action type are set up. */
export interface ActionMenuItemFactory {
  getCreatorMenuItem(place: AutomationPlace, actionType: CardActionType): MenuItemSpec | undefined
  getEditorMenuItem(
    automation: CardGroupAction,
    place: AutomationPlace,
    actionType: CardActionType,
  ): AutomationEditor | undefined
}
