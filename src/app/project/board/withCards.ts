/*
 * Adds the factories for the board's menus, sidebar and views to the registry's module 'board',
 * plus two components known by tag name. Classes go in through service, while boardSidebarPanels
 * and projectSuggestedViews are handed out by a factory just as they were imported. BoardNavView
 * is imported along with this module, whereas the mode selector waits behind a dynamic import.
 */
import { lazy } from '@/app/common/lazy'
import { module } from '@/app/registry'
import { BoardNavView } from './bar/cardTools'
import { BoardFilterMenuCommonItems, BoardFilterMenuFactory } from './menus/filterMenus'
import { GroupByMenuFactory } from './menus/groupByMenuFactory'
import { MobileMenuFactory } from './menus/mobileMenuFactory'
import { ProjectNavSidebarFactory } from './projectNavSidebarFactory'
import { boardSidebarPanels } from './sidebar/boardSidebarPanels'
import { projectSuggestedViews } from './views/projectSuggestedViews'
import { ProjectViewCreatorUtils } from './views/projectViewCreatorUtils'
import { ViewMenuFactory } from './views/viewMenuFactory'

/**
 * Other code asks for these by string, so a renamed entry is no longer found under its old name.
 */
export default module('board')
  .service('projectNavSidebarFactory', ProjectNavSidebarFactory)
  .factory('boardSidebarPanels', () => boardSidebarPanels)
  .service('viewMenuFactory', ViewMenuFactory)
  .factory('projectSuggestedViews', () => projectSuggestedViews)
  .service('projectViewCreatorUtils', ProjectViewCreatorUtils)
  .service('boardFilterMenuCommonItems', BoardFilterMenuCommonItems)
  .service('boardFilterMenuFactory', BoardFilterMenuFactory)
  .service('groupByMenuFactory', GroupByMenuFactory)
  .service('mobileMenuFactory', MobileMenuFactory)
  // For the modes of plug-ins.
  .components({
    'board-nav-view': BoardNavView,
    'project-mode-selector': lazy(() => import('./views/ProjectModeSelector.vue')),
  })
