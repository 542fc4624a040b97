import { appEvents } from '@/app/common/appEvents'
import { neededOffline, needing, needQuietly } from '@/app/common/lazy'
import { defineBundle } from '@/app/common/lazy/bundles'
import { module, type Services } from '@/app/registry'
import { session } from '@/store/session'
import { isNavigationFailure, NavigationFailureType } from 'vue-router'
import { NavSidebarState } from './navSidebar'
import { NavSidebarSystemFactory } from './navSidebarSystemFactory'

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

defineBundle('rail', () => import('./menus'))
neededOffline(() => needQuietly('rail'))

const components = {
  'nav-sidebar-board-list': () => import('./items/NavSidebarBoardList.vue'),
  'nav-sidebar-button': () => import('./items/NavSidebarButton.vue'),
  'nav-sidebar-drop-menu-button': () => import('./items/NavSidebarDropMenuButton.vue'),
  'nav-sidebar-global-view-list': () => import('./items/NavSidebarGlobalViewList.vue'),
  'nav-sidebar-link': () => import('./items/NavSidebarLink.vue'),
  'nav-sidebar-logo': () => import('./items/NavSidebarLogo.vue'),
  'nav-sidebar-page-header': () => import('./items/NavSidebarPageHeader.vue'),
  'nav-sidebar-project-list': () => import('./items/NavSidebarProjectList.vue'),
  'nav-sidebar-project-page-header': needing(
    'cards',
    () => import('./items/NavSidebarProjectPageHeader.vue'),
  ),
  'nav-sidebar-recently-opened-list': () => import('./items/NavSidebarRecentlyOpenedList.vue'),
  'nav-sidebar-separator': () => import('./items/NavSidebarSeparator.vue'),
  'nav-sidebar-team': () => import('./items/NavSidebarTeam.vue'),
  'nav-sidebar-view-list': needing('cards', () => import('./items/NavSidebarViewList.vue')),
}

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
}

export default module('sidebar')
  .service('navSidebar', NavSidebarState)
  .service('navSidebarSystemFactory', NavSidebarSystemFactory)
  .components(components)
  .run(showToUsers)
  .run(closeAfterChoice)
