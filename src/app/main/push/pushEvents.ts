import { appEvents } from '@/app/common/appEvents'
import { keepTrying, tryLater } from '@/app/common/records/tryLater'
import { touch } from '@/app/live'
import type { Services } from '@/app/registry'
import { outdateRequests } from '@/store'

declare module '@/app/common/appEvents' {
  interface AppEvents {
    userEmailValidated: []
  }
}

const membershipEvents = ['join_org', 'leave_org', 'join_project', 'leave_project', 'join_team', 'leave_team']

/** What the server tells a user outside of any workspace, and when the connection for it is opened. */
export function listenToPush({
  appContext,
  authentification,
  config,
  currentUser,
  pushService,
  swalService,
  teamStoreLoader,
}: Services): void {
  /** The refresh only adds teams. One that is deleted, or closed to the user now, is missed in these lists. */
  const dropLostTeams = () =>
    Promise.allSettled(appContext.getUserOrgs().map((org) => keepTrying(() => teamStoreLoader.loadAll(org))))

  function followMembership(mayHaveLostTeams: boolean): void {
    if (!currentUser.isAuthenticated()) return
    outdateRequests()
    const loads: PromiseLike<unknown>[] = [currentUser.load(true)]
    if (mayHaveLostTeams) loads.push(dropLostTeams())
    // The refresh itself is tried again when it fails.
    void Promise.allSettled(loads).then(() => {
      void appContext.refresh()
      if (currentUser.isUnanswered) tryLater(() => followMembership(false))
    })
  }
  for (const event of membershipEvents) pushService.on(event, () => followMembership(event === 'leave_team'))
  // What happened in a gap is told to nobody.
  pushService.onResumed(() => followMembership(true))
  pushService.on('logout', () => void authentification.logout({ keepsUnsaved: true }))
  pushService.on<{ error?: string } | null | undefined>('project_error', (data) => {
    if (data?.error) swalService.showProcessingErrorMessage(data.error)
  })
  pushService.on('email_validated', () => {
    currentUser.email_validated = true
    touch(currentUser)
    appEvents.emit('userEmailValidated')
  })

  const open = () => config.then(() => pushService.open())
  appEvents.on('signedIn', () => void open())
  void currentUser.then(() => {
    if (!currentUser.isAuthenticated()) void open()
  })
  /**
   * The application started from what this device had kept. As long as the server doesn't say who the user is, the
   * present link stays: a new one would tell that the server is back, and lead here again.
   */
  async function introduce(): Promise<void> {
    await currentUser.load(true)
    if (pushService.lacksToken()) return
    await open()
    await appContext.refresh()
  }
  appEvents.on('connectivityChanged', (connected) => {
    if (!connected) return
    if (pushService.lacksToken()) void introduce()
    else followMembership(true)
  })
}
