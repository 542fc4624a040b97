import { appEvents } from '@/app/common/appEvents'
import { neededOffline, needQuietly } from '@/app/common/lazy'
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

export default module('sidebar')
  .service('navSidebar', NavSidebarState)
  .service('navSidebarSystemFactory', NavSidebarSystemFactory)
  .run(showToUsers)
  .run(closeAfterChoice)
