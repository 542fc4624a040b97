import { watch } from 'vue'
import { START_LOCATION } from 'vue-router'
import { announce } from '@/app/common/announce'
import { wantsRetry } from '@/app/common/lazy/wantsRetry'
import { closeWithPage } from '@/app/common/layers/closing'
import { _, translation } from '@/app/common/translation'
import { inReadersDays } from '@/app/common/vql/readersDays'
import { live } from '@/app/live'
import { isBoardRoute } from '@/app/project/boardLinks'
import type { Services } from '@/app/registry'
import { renewReads } from '@/services/lostReads'
import { flagsOf } from './entries'
import { beginLoading } from '../frame/loadingBar'
import type { BannerHandle } from '../frame/systemTopBanner'

/** What every change of route passes, before it begins and after it has happened. */
export function guardRoutes({
  appContext,
  authentification,
  connectivity,
  currentUser,
  interfaceTheme,
  releaseModal,
  router,
  swalService,
  termsValidationModal,
}: Services): void {
  let arrive = () => {}
  router.onError((error, to) => {
    arrive()
    console.error(error)
    void wantsRetry(router.resolve(to).href).then(
      (isWanted) => isWanted && void router.push(to.fullPath).catch(() => {}),
    )
  })
  router.beforeEach((to, from) => {
    arrive()
    arrive = beginLoading()
    renewReads()
    const { offline, colorized } = flagsOf(to)
    const isLeaving = to.path !== from.path
    if (offline === false && isLeaving && connectivity.offline && currentUser.isAuthenticated()) {
      void swalService.error(_('Not available while offline'))
      return { name: 'home' }
    }
    // The others know their colour only when they have loaded what they show.
    if (!colorized) interfaceTheme.setPageColor(appContext.focus === 'org' ? appContext.org?.color : null)
    return true
  })

  router.afterEach((to, from, failure) => {
    arrive()
    if (failure) return
    // What was opened while the first page was on its way stays.
    if (from !== START_LOCATION && to.path !== from.path) closeWithPage()
    document.body.classList.toggle('body-board-view', isBoardRoute(to.name))
    const { authenticate, ensureOnboarded } = flagsOf(to)
    if (authenticate && !currentUser.isAuthenticated()) {
      void signIn()
    } else if (to.name !== 'onboarding' && ensureOnboarded && !currentUser.onboarded?.includes('user')) {
      void router.push({ name: 'onboarding' })
    } else if (to.name !== 'account' && currentUser.needs_terms_validation) {
      void termsValidationModal.open().then(showNews)
    } else {
      showNews()
    }
  })

  function showNews(): void {
    if (currentUser.isAuthenticated() && releaseModal.hasNewRelease()) releaseModal.open()
  }

  async function signIn(): Promise<void> {
    await authentification.login()
    // Without a user there is nothing to show here; the home screen offers the ways in.
    if (!currentUser.isAuthenticated()) await router.replace({ name: 'home' })
  }
}

/** Tells the user, for as long as it lasts, that the server is out of reach. */
export function showConnectionTrouble({ connectivity, currentUser, systemTopBanner }: Services): void {
  let banner: BannerHandle | undefined
  const trouble = () =>
    live(currentUser).isAuthenticated() &&
    connectivity.offline &&
    (connectivity.online ? 'server' : 'network')
  watch(
    // A start without a connection comes to it before the user's own language.
    [trouble, () => translation.locale],
    ([kind], [former]) => {
      banner?.close()
      if (kind)
        banner = systemTopBanner[kind === 'server' ? 'openRealTimeIssueBanner' : 'openOfflineBanner']()
      else if (former && !connectivity.offline) announce(_('You are back online'))
    },
    { immediate: true },
  )
}

/** What all requests have in common: the report of failures, the loading bar, and whose day "today" is. */
export function followRequests({ swalService, tarselServiceFactory }: Services): void {
  tarselServiceFactory.registerGlobalErrorHandler(swalService.makeAutoHttpErrorHandler([400, 401, 403, 410]))
  tarselServiceFactory.setDefaultHttpOptions({ ignoreLoadingBar: true })
  tarselServiceFactory.registerLoadingBar(beginLoading)
  tarselServiceFactory.registerQueryWriter(inReadersDays)
}
