import { SyncMenuFactory } from '@/app/main/offline/syncMenuFactory'
import { module } from '@/app/registry'
import { BoardListMenuFactory, ProjectListMenuFactory, TeamMenuFactory } from './listMenus'
import { UserMenuFactory } from './userMenuFactory'

/** The bundle "rail": the menus that need nothing of cards. It comes when the first of them opens. */
export default [
  module('railMenus')
    .service('navSidebarBoardListMenuFactory', BoardListMenuFactory)
    .service('navSidebarProjectListMenuFactory', ProjectListMenuFactory)
    .service('navSidebarTeamMenuFactory', TeamMenuFactory)
    .service('syncMenuFactory', SyncMenuFactory)
    .service('userMenuFactory', UserMenuFactory),
]
