import { appEvents } from '@/app/common/appEvents'
import type { Services } from '@/app/registry'
import { session } from '@/store'
import type { BannerHandle } from '../frame/systemTopBanner'
import { flagsOf } from '../routing/entries'

declare module '@/app/common/appEvents' {
  interface AppEvents {
    /** The person whose session had run out is back, on the screens that they left open. */
    sessionRenewed: []
  }
}

/** A token that runs out leaves a guest at once. The screen stays, with all that was typed into it. */
export function followLapse({
  appContext,
  currentUser,
  deviceSession,
  offlineSync,
  pushService,
  router,
  systemTopBanner,
  tarselServiceFactory,
}: Services): void {
  let banner: BannerHandle | undefined

  tarselServiceFactory.registerUnauthorizedHandler(() => {
    if (!currentUser.isAuthenticated()) return
    deviceSession.lapsed = { person: deviceSession.person, author: currentUser.embed() }
    currentUser.reset()
    pushService.close()
    banner = systemTopBanner.openSessionLapsedBanner()
    if (flagsOf(router.currentRoute.value).authenticate) void router.replace({ name: 'home' })
  })

  function forget(): void {
    deviceSession.lapsed = undefined
    banner?.close()
  }

  session.onEnd(forget)
  appEvents.on('signedIn', () => {
    if (!deviceSession.lapsed) return
    forget()
    offlineSync.replaySoon()
    void appContext.refresh()
    appEvents.emit('sessionRenewed')
  })
}
