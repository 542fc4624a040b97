/*
 * Registers the menus, menu items and dialogs of card groups under the module name `cardGroups`
 * and exports that module. Classes are given to `service`; the modals and one plain function go
 * through `factory`, each wrapped in an arrow function that returns it.
 */
import { module } from '@/app/registry'
import { AppendToGroupItems } from './automations/appendToGroupItems'
import {
  CardActionTypesMenuFactory,
  cardActionTypesMenuItemsFactory,
} from './automations/cardActionTypesMenuFactory'
import { DefaultActionItems } from './automations/defaultActionItems'
import { SetAttributeItems } from './automations/setAttributeItems'
import {
  cardGroupCopyModal,
  cardGroupMoveModal,
  cardGroupRolesModal,
  cardGroupTypeGroupsModal,
} from './dialogs/modals'
import { GroupActionsMenuFactory } from './menus/groupActionsMenuFactory'
import { GroupsMenuFactory } from './menus/groupsMenuFactory'
import { GroupTypesMenuFactory } from './menus/groupTypesMenuFactory'
import { OrderByMenuFactory } from './menus/orderByMenuFactory'

/**
 * `cardActionTypesMenuItemsFactory` is returned uncalled, so its users get the function itself.
 * Some keys differ from their classes, as `setAttributeCardActionMenuItemFactory` does from
 * `SetAttributeItems`: a class can be renamed freely, but a key is what others ask for.
 */
export default module('cardGroups')
  .service('groupsMenuFactory', GroupsMenuFactory)
  .service('groupTypesMenuFactory', GroupTypesMenuFactory)
  .service('groupActionsMenuFactory', GroupActionsMenuFactory)
  .service('orderByMenuFactory', OrderByMenuFactory)
  .service('cardActionTypesMenuFactory', CardActionTypesMenuFactory)
  .factory('cardActionTypesMenuItemsFactory', () => cardActionTypesMenuItemsFactory)
  .service('setAttributeCardActionMenuItemFactory', SetAttributeItems)
  .service('appendToGroupCardActionMenuItemFactory', AppendToGroupItems)
  .service('defaultCardActionTypeMenuItemFactory', DefaultActionItems)
  .factory('cardGroupTypeGroupsModal', () => cardGroupTypeGroupsModal)
  .factory('cardGroupRolesModal', () => cardGroupRolesModal)
  .factory('cardGroupCopyModal', () => cardGroupCopyModal)
  .factory('cardGroupMoveModal', () => cardGroupMoveModal)
