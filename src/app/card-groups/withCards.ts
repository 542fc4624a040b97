import { module } from '@/app/registry'
import { GroupsMenuFactory } from './menus/groupsMenuFactory'
import { GroupTypesMenuFactory } from './menus/groupTypesMenuFactory'
import { OrderByMenuFactory } from './menus/orderByMenuFactory'

export default module('cardGroups')
  .service('groupsMenuFactory', GroupsMenuFactory)
  .service('groupTypesMenuFactory', GroupTypesMenuFactory)
  .service('orderByMenuFactory', OrderByMenuFactory)
