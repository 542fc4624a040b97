import { appEvents } from '@/app/common/appEvents'
import { _ } from '@/app/common/translation'
import { module, type Services } from '@/app/registry'
import { rootScreen } from '@/app/screen'
import { session } from '@/store'
import { AppContext } from './appContext'
import { Authentification } from './authentification'
import { AuthentificationRedirect } from './authentificationRedirect'
import { availableLocales } from './availableLocales'
import { BaseUrl } from './baseUrl'
import { ClearLocalStorage } from './clearLocalStorage'
import { Config } from './config'
import { Connectivity } from './connectivity'
import { CurrentUser } from './currentUser'
import { CurrentUserAppParams } from './currentUserAppParams'
import { EmbedService } from './embedService'
import { guardRoutes, followRequests, showConnectionTrouble } from './guards'
import { Hotkeys } from './hotkeys'
import { followThemeOfUser, InterfaceTheme } from './interfaceTheme'
import { OfflineSync } from './offlineSync'
import { PermissionsService } from './permissionsService'
import { listenToPush } from './pushEvents'
import { PushService } from './pushService'
import { StorePushUpdater } from './pushUpdater/storePushUpdater'
import { showWaitingChanges, SyncMenuFactory } from './syncMenuFactory'
import { showStandingNotices, SystemTopBanner } from './systemTopBanner'
import { TermsValidationModal } from './termsValidationModal'
import { paintInterface } from './themeColors'
import { UserMenuFactory } from './userMenuFactory'

/** What ends with a session, in this order. The stores come last: nothing may refill them. */
function clearAtSignOut({
  appContext,
  clearLocalStorage,
  config,
  connectivity,
  currentUser,
  offlineSync,
  pushService,
}: Services) {
  session.onEnd(() => {
    localStorage.clear()
    currentUser.reset()
    config.reset()
    pushService.close()
    offlineSync.reset()
    // With the push connection went the one who would have told that the server is back.
    if (connectivity.online) connectivity.notifyConnectionRecovered()
  })
  session.onEnd(async () => {
    await clearLocalStorage.clearAll()
    appContext.reset()
  })
  // A guest may have been here before the user: their workspaces are still to be loaded.
  appEvents.on('signedIn', () => appContext.reset())
}

/** Sends what waits once the connection has been back for a while, and warns before any of it is lost. */
function replayWhenConnected({ connectivity, offlineSync, translation }: Services) {
  addEventListener('beforeunload', (event) => {
    if (!offlineSync.wouldLose()) return
    event.preventDefault()
    event.returnValue = translation._(
      'Some data have not been synchronized and will be lost if you leave the page',
    )
  })
  connectivity.watch(
    rootScreen,
    () => offlineSync.replaySoon(),
    () => offlineSync.cancelReplay(),
  )
  appEvents.on('signedIn', () => void offlineSync.restore())
}

/** What belongs to the page as a whole, whichever screen it shows. */
function preparePage({ embedService, hotkeys }: Services) {
  if (embedService.enabled) document.body.classList.add(...embedService.bodyClassName.split(' '))
  hotkeys.bind(rootScreen, [
    {
      combo: '?',
      description: () => _('Show / hide this help menu'),
      callback: () => hotkeys.toggleSheet(),
    },
  ])
}

export default module('main')
  .factory('availableLocales', () => availableLocales)
  .service('baseUrl', BaseUrl)
  .service('embedService', EmbedService)
  .service('connectivity', Connectivity)
  .service('offlineSync', OfflineSync)
  .service('config', Config)
  .service('currentUser', CurrentUser)
  .service('currentUserAppParams', CurrentUserAppParams)
  .service('authentification', Authentification)
  .service('authentificationRedirect', AuthentificationRedirect)
  .service('clearLocalStorage', ClearLocalStorage)
  .service('termsValidationModal', TermsValidationModal)
  .service('permissionsService', PermissionsService)
  .service('appContext', AppContext)
  .service('pushService', PushService)
  .service('storePushUpdater', StorePushUpdater)
  .service('interfaceTheme', InterfaceTheme)
  .service('systemTopBanner', SystemTopBanner)
  .service('syncMenuFactory', SyncMenuFactory)
  .service('userMenuFactory', UserMenuFactory)
  .service('hotkeys', Hotkeys)
  .run(clearAtSignOut)
  .run(preparePage)
  .run(replayWhenConnected)
  .run(guardRoutes)
  .run(showConnectionTrouble)
  .run(showStandingNotices)
  .run(paintInterface)
  .run(followThemeOfUser)
  .run(showWaitingChanges)
  .run(followRequests)
  .run(listenToPush)
