/*
 * Registers the services of the application's main module and the functions that wire them
 * together at start. Those functions mostly subscribe: to the end of a session, to sign-in and to
 * the connection coming or going. Signing in restores waiting writes and files and starts fetching
 * code ahead; signing out resets the user, the configuration and the queue, then clears local
 * storage. The services hardly call each other here, so the order of events and of callbacks is
 * what to watch when changing something.
 */
import { appEvents } from '@/app/common/appEvents'
import { unsentFiles } from '@/app/common/files/unsentFiles'
import { dropRestOfLostText } from '@/app/common/layers/lostField'
import { keepTypedAhead } from '@/app/common/layers/typeAhead'
import { prefetch } from '@/app/common/lazy/prefetch'
import { hasUnstoredDraft } from '@/app/common/text/composing/drafts'
import { _ } from '@/app/common/translation'
import { module, type Services } from '@/app/registry'
import { rootScreen } from '@/app/screen'
import { session } from '@/store'
import { AppContext } from './session/appContext'
import { Authentification } from './session/authentification'
import { AuthentificationRedirect } from './session/authentificationRedirect'
import { availableLocales } from './session/availableLocales'
import { BaseUrl } from './session/baseUrl'
import { ClearLocalStorage } from './session/clearLocalStorage'
import { Config } from './session/config'
import { Connectivity } from './offline/connectivity'
import { CurrentUser } from './session/currentUser'
import { CurrentUserAppParams } from './session/currentUserAppParams'
import { DeviceSession } from './session/deviceSession'
import { followLapse } from './session/lapse'
import { OtherTabs } from './session/otherTabs'
import { EmbedService } from './session/embedService'
import { guardRoutes, followRequests, showConnectionTrouble } from './routing/guards'
import { Hotkeys } from '@/app/common/hotkeys/hotkeys'
import { AppBackgroundImage } from './frame/appBackgroundImage'
import { followThemeOfUser, InterfaceTheme } from './frame/interfaceTheme'
import { OfflineSync } from './offline/offlineSync'
import { PermissionsService } from './session/permissionsService'
import { listenToPush } from './push/pushEvents'
import { PushService } from './push/pushService'
import { showStandingNotices, SystemTopBanner } from './frame/systemTopBanner'
import { TermsValidationModal } from './frame/termsValidationModal'
import { paintInterface } from './frame/themeColors'
import { demoSignupModal } from './demo/demoSignupModal'
import { ReleaseModal } from './releases/releaseModal'
import { ReleaseNotes } from './releases/releaseNotes'

/** What ends with a session in each tab, in this order. The stores come last: nothing may refill them. */
function clearAtSignOut({
  appContext,
  clearLocalStorage,
  config,
  connectivity,
  currentUser,
  offlineSync,
  pushService,
}: Services) {
  // Nothing in this callback is awaited, so all these resets are started in one go. Clearing the
  // storage takes time and has a callback of its own below.
  session.onEnd(() => {
    currentUser.reset()
    config.reset()
    // Closed before the connectivity check below, which makes up for the loss of this connection.
    pushService.close()
    offlineSync.reset()
    // With the push connection went the one who would have told that the server is back.
    if (connectivity.online) connectivity.notifyConnectionRecovered()
  })
  session.onEnd(async () => {
    // Awaited so that the context is reset only when the storage has been cleared; if clearing
    // fails, the reset is not reached.
    await clearLocalStorage.clearAll()
    appContext.reset()
  })
  appEvents.on('deviceChangedHands', () => config.keep())
  // A guest may have been here before the user: their workspaces are still to be loaded.
  appEvents.on('signedIn', () => appContext.reset())
}

/** Sends what waits once the connection has been back for a while, and warns before any of it is lost. */
function replayWhenConnected({ connectivity, offlineSync }: Services) {
  addEventListener('beforeunload', (event) => {
    // Either one is enough to hold the user back: a write that would be lost or a draft not yet
    // stored. Otherwise the page closes without a question.
    if (!offlineSync.wouldLose() && !hasUnstoredDraft()) return
    // Browsers differ in whether they heed this call or the return value below, so both are set.
    // Current ones show a text of their own instead of the one given.
    event.preventDefault()
    event.returnValue = _('Some data have not been synchronized and will be lost if you leave the page')
  })
  // A replay is only scheduled when the connection returns, and called off if it goes again before
  // that.
  connectivity.watch(
    rootScreen,
    () => offlineSync.replaySoon(),
    () => offlineSync.cancelReplay(),
  )
  // Both are loaded at sign-in, not at start, as until then it is not known who is working here.
  appEvents.on('signedIn', () => {
    void offlineSync.restore()
    void unsentFiles.load()
  })
  offlineSync.followOtherTabs()
  unsentFiles.followOtherTabs()
}

/** What belongs to the page as a whole, whichever screen it shows. */
function preparePage({ embedService, hotkeys }: Services) {
  // `classList.add` throws on a name that contains a space, so the string is split into single
  // class names.
  if (embedService.enabled) document.body.classList.add(...embedService.bodyClassName.split(' '))
  dropRestOfLostText()
  keepTypedAhead()
  // Bound to the root screen, so the key works whichever page is open.
  hotkeys.bind(rootScreen, [
    {
      combo: '?',
      description: () => _('Show / hide this help menu'),
      everywhere: true,
      callback: () => hotkeys.toggleSheet(),
    },
  ])
}

/** Once somebody works here, the code that they would miss without a connection is fetched. */
function fetchAhead({ connectivity, router }: Services) {
  // The timer of the next try, shared by all runs of `fetchAll`.
  let again: ReturnType<typeof setTimeout> | undefined
  async function fetchAll() {
    const hasAll = await prefetch()
    // Cleared after the wait, not before: sign-in and a returning connection can start two runs
    // that overlap, and the later one to finish removes the timer of the other. So at most one try
    // is pending.
    clearTimeout(again)
    // Tries again after a minute if something is still missing. Offline no timer is set, since the
    // watch below starts a new run when the connection is back.
    if (!hasAll && !connectivity.offline) again = setTimeout(fetchRest, 60_000)
  }
  const fetchRest = () => void fetchAll()
  // Waits for the first navigation, so that fetching ahead does not compete with the code of the
  // page being opened. If that navigation fails, the empty handler keeps the rejection from going
  // unhandled, and this sign-in starts no run.
  appEvents.on('signedIn', () => void router.isReady().then(fetchRest, () => {}))
  connectivity.watch(rootScreen, fetchRest, undefined, false)
}

/**
 * Each name must match the property declared in `Services`, as that is how the functions here and
 * `Injectable` ask for a service. Classes are registered with `service`; `availableLocales` and
 * `demoSignupModal` exist already and are handed over by a `factory`.
 */
export default module('main')
  .factory('availableLocales', () => availableLocales)
  .service('baseUrl', BaseUrl)
  .service('embedService', EmbedService)
  .service('connectivity', Connectivity)
  .service('offlineSync', OfflineSync)
  .service('config', Config)
  .service('currentUser', CurrentUser)
  .service('currentUserAppParams', CurrentUserAppParams)
  .service('otherTabs', OtherTabs)
  .service('deviceSession', DeviceSession)
  .service('authentification', Authentification)
  .service('authentificationRedirect', AuthentificationRedirect)
  .service('clearLocalStorage', ClearLocalStorage)
  .service('termsValidationModal', TermsValidationModal)
  .service('permissionsService', PermissionsService)
  .service('appContext', AppContext)
  .service('pushService', PushService)
  .service('interfaceTheme', InterfaceTheme)
  .service('appBackgroundImage', AppBackgroundImage)
  .service('systemTopBanner', SystemTopBanner)
  .service('releaseNotes', ReleaseNotes)
  .service('releaseModal', ReleaseModal)
  .factory('demoSignupModal', () => demoSignupModal)
  .service('hotkeys', Hotkeys)
  .run(clearAtSignOut)
  .run(followLapse)
  .run(({ deviceSession }) => deviceSession.followOtherTabs())
  .run(preparePage)
  .run(replayWhenConnected)
  .run(guardRoutes)
  .run(showConnectionTrouble)
  .run(showStandingNotices)
  .run(paintInterface)
  .run(followThemeOfUser)
  .run(followRequests)
  .run(listenToPush)
  .run(fetchAhead)
