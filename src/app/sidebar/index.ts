import { appEvents } from '@/app/common/appEvents'
import { module, type Services } from '@/app/registry'
import { session } from '@/store/session'
import { isNavigationFailure, NavigationFailureType } from 'vue-router'
import { BoardListMenuFactory, ProjectListMenuFactory, TeamMenuFactory } from './listMenus'
import { NavSidebarState } from './navSidebar'
import { NavSidebarSystemFactory } from './navSidebarSystemFactory'
import { WorkspaceLinks } from './workspaceLinks'

/** All items come in one file. */
const item = (name: keyof typeof import('./items')) => async () => ({
  default: (await import('./items'))[name],
})

/** The global sidebar belongs to users who have finished their introduction. */
function showToUsers({ currentUser, navSidebar }: Services) {
  appEvents.on('signedIn', () => {
    if (currentUser.onboarded?.includes('user')) navSidebar.setDefaultVisibility(true)
  })
  session.onEnd(() => navSidebar.reset())
}

/** Who has chosen where to go on a phone wants to see it, even if they are there already. */
function closeAfterChoice({ navSidebar, router, screensize }: Services) {
  router.afterEach((_to, _from, failure) => {
    const hasArrived = !failure || isNavigationFailure(failure, NavigationFailureType.duplicated)
    if (hasArrived && screensize.isXS()) navSidebar.close()
  })
}

export default module('sidebar')
  .service('navSidebar', NavSidebarState)
  .service('navSidebarSystemFactory', NavSidebarSystemFactory)
  .service('navSidebarBoardListMenuFactory', BoardListMenuFactory)
  .service('navSidebarProjectListMenuFactory', ProjectListMenuFactory)
  .service('navSidebarTeamMenuFactory', TeamMenuFactory)
  .service('workspaceLinks', WorkspaceLinks)
  .component('nav-sidebar-board-list', item('NavSidebarBoardList'))
  .component('nav-sidebar-button', item('NavSidebarButton'))
  .component('nav-sidebar-drop-menu-button', item('NavSidebarDropMenuButton'))
  .component('nav-sidebar-link', item('NavSidebarLink'))
  .component('nav-sidebar-logo', item('NavSidebarLogo'))
  .component('nav-sidebar-page-header', item('NavSidebarPageHeader'))
  .component('nav-sidebar-project-list', item('NavSidebarProjectList'))
  .component('nav-sidebar-project-page-header', item('NavSidebarProjectPageHeader'))
  .component('nav-sidebar-recently-opened-list', item('NavSidebarRecentlyOpenedList'))
  .component('nav-sidebar-separator', item('NavSidebarSeparator'))
  .component('nav-sidebar-team', item('NavSidebarTeam'))
  .component('nav-sidebar-view-list', item('NavSidebarViewList'))
  .run(showToUsers)
  .run(closeAfterChoice)
