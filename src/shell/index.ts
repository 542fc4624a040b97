/*
 * Fits the application to the phone or browser it runs in. The module's steps read what askPhone()
 * has found out, so it has to finish first: the bridge decides which phone handlers are set, and
 * hasNetwork whether the application starts offline.
 */
import { appEvents } from '@/app/common/appEvents'
import { neededOffline } from '@/app/common/lazy'
import { module } from '@/app/registry'
import { routeTable } from '@/app/routes'
import { accessToken } from './accessToken'
import { AuthentificationPhone } from './authentificationPhone'
import { followBackGesture } from './backGesture'
import { bridge, findPhone } from './bridge'
import { homeLocale } from './homeLocale'
import { identifyToFeedbackWidget, takePreloads } from './hostingPage'
import { PhoneBrowserPopup } from './phoneBrowserPopup'
import { PhoneCamera } from './phoneCamera'
import { serverChoice } from './serverChoice'

let hasNetwork = true

/** Asks the phone for what must be known before the application starts. */
export async function askPhone(): Promise<void> {
  await findPhone()
  await accessToken.restore()
  // Without a network check on the bridge the whole chain yields undefined and counts as online,
  // as does a check that fails.
  hasNetwork = (await bridge.hasNetwork?.().catch(() => true)) ?? true
}

export default module('shell')
  .service('authentificationPhone', AuthentificationPhone)
  .service('phoneBrowserPopup', PhoneBrowserPopup)
  .service('phoneCamera', PhoneCamera)
  .config(({ authentification, browserPopup, camera }) => {
    if (bridge.openBrowser) authentification.setHandler('authentificationPhone')
    if (bridge.platform !== 'browser') {
      browserPopup.setHandler('phoneBrowserPopup')
      camera.setHandler('phoneCamera')
    }
    appEvents.on('baseUrlChanged', accessToken.followServer)
    // Comes after the listener above, because restoring sets the base URL and the token has to
    // follow it.
    serverChoice.restore()
    routeTable.push({
      name: 'home',
      path: '/',
      component: neededOffline(() => import('./HomeScreen.vue')),
      meta: { resolves: { homeLocale } },
    })
  })
  .run(takePreloads)
  .run(({ workspaceLinks }) => void (workspaceLinks.mayStartAtInbox = bridge.platform === 'browser'))
  .run(identifyToFeedbackWidget)
  .run(followBackGesture)
  .run(({ connectivity }) => {
    // The chosen server outlives a change of user: it is written again from memory.
    appEvents.on('deviceChangedHands', () => serverChoice.keep())
    if (hasNetwork) return
    connectivity.notifyConnectionLost()
    connectivity.online = false
  })
