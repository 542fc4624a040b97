import { module } from '@/app/registry'
import { BoardFilterMenuCommonItems, BoardFilterMenuFactory } from './menus/filterMenus'
import { GroupByMenuFactory } from './menus/groupByMenuFactory'
import { MobileMenuFactory } from './menus/mobileMenuFactory'
import { ProjectNavSidebarFactory } from './projectNavSidebarFactory'
import { boardSidebarPanels } from './sidebar/boardSidebarPanels'
import { projectSuggestedViews } from './views/projectSuggestedViews'
import { ProjectViewCreatorUtils } from './views/projectViewCreatorUtils'
import { ViewMenuFactory } from './views/viewMenuFactory'

const components = {
  'board-nav-view': () => import('./bar/BoardNavView.vue'),
  'board-sidebar-comments': () => import('./sidebar/BoardSidebarComments.vue'),
  'board-sidebar-guide': () => import('./sidebar/BoardSidebarGuide.vue'),
  'project-mode-selector': () => import('./views/ProjectModeSelector.vue'),
}

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
}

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
  .components(components)
