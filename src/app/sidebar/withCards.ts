/*
 * Registers two menu factories as services; the help menu of the global sidebar asks for the
 * second.
 */
import { module } from '@/app/registry'
import { GlobalViewListMenuFactory } from './menus/globalViewListMenu'
import { SupportMenuFactory } from './menus/supportMenuFactory'

export default module('sidebar')
  .service('navSidebarGlobalViewListMenuFactory', GlobalViewListMenuFactory)
  .service('supportMenuFactory', SupportMenuFactory)
