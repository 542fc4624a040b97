import { appEvents } from '@/app/common/appEvents'
import { latest } from '@/app/common/latest'
import { sendAgain } from '@/app/common/records/sendOnce'
import { quietly, write } from '@/app/common/records/write'
import { touch } from '@/app/live'
import { Injectable, type Services } from '@/app/registry'
import type { Activity, Id } from '@/services/records'
import { session } from '@/store'

declare module '@/app/registry' {
  interface Services {
    notifications: Notifications
  }
}
declare module '@/app/common/appEvents' {
  interface AppEvents {
    newUnreadNotifications: []
  }
}

const retryDelay = 10_000

type Scope = { org_id: number } | { project_id: number }

/** The activities that the user has not read yet. Components follow `unread` through `live`. */
export class Notifications extends Injectable(
  'activityStore',
  'appContext',
  'connectivity',
  'documentTitleService',
  'userService',
) {
  readonly store = this.activityStore.newInstance()
  /** Those of the organisation that the user works in, if there is one. */
  readonly focusStore = this.store.scoped((item) => {
    const id = this.focusedOrgId
    return id === undefined || ('org_id' in item && item.org_id === id)
  })
  /** Null as long as nothing has been counted. */
  unread: number | null = null

  private readonly newest = latest()
  private isChecking = false
  private retry?: ReturnType<typeof setTimeout>

  updateUnreadCount(): void {
    this.unread = this.focusStore.count()
    if (this.unread) this.documentTitleService.updateBadge(this.unread)
    else this.documentTitleService.clearBadge()
    touch(this)
  }

  /** Takes the server's list for its own, and so finds out whether the server can be reached. */
  async check(): Promise<void> {
    const wasCounted = this.unread !== null
    const request = this.userService.list_notifications.prepare().get
    this.isChecking = true
    clearTimeout(this.retry)
    const answer = quietly<Activity[]>(request, { ignoreLoadingBar: true })
    const unread = await this.newest(answer).catch(() => null)
    this.isChecking = false
    if (!unread) {
      // While the push connection stands, nothing else would tell that the server is back.
      this.retry = setTimeout(() => void this.check(), retryDelay)
      return this.connectivity.notifyConnectionLost()
    }

    const known = new Set(this.store.query().pluck('id'))
    this.store.replace(unread)
    this.updateUnreadCount()
    const hasNews = this.focusStore.query(({ id }) => !known.has(id)).first()
    if (wasCounted && hasNews) appEvents.emit('newUnreadNotifications')
    this.connectivity.notifyConnectionRecovered()
  }

  markAsRead(activities: readonly { id: Id }[]): void {
    const activity_ids = activities.map(({ id }) => id)
    // To the server, an empty list means all.
    if (activity_ids.length) this.clear({ activity_ids }, ({ id }) => activity_ids.includes(id))
  }

  /** Without a scope, all of the focus. */
  markAllAsRead(scope?: Scope): void {
    const org_id = this.focusedOrgId
    const within = scope ?? (org_id === undefined ? {} : { org_id })
    this.clear(within, within)
  }

  /** For whoever signs in next. */
  reset(): void {
    this.newest.cancel()
    clearTimeout(this.retry)
    this.isChecking = false
    this.store.removeAll()
    this.updateUnreadCount()
    this.unread = null
  }

  private get focusedOrgId(): number | undefined {
    return this.appContext.focus === 'org' ? this.appContext.org?.id : undefined
  }

  private clear(params: object, read: Parameters<typeof this.store.removeAll>[0]): void {
    void write({
      send: sendAgain(this.userService.clear_notifications.prepare(params).delete),
      done: session.guard(() => {
        this.store.removeAll(read)
        this.updateUnreadCount()
        // A list that is on its way may still hold them.
        if (this.isChecking) void this.check()
      }),
    })
  }
}

export function followNotifications({ config, currentUser, notifications, pushService }: Services): void {
  const check = () => void (currentUser.isAuthenticated() && notifications.check())
  appEvents.on('signedIn', () => void config.then(check))
  // What is unread in a workspace goes with it.
  for (const event of ['notified', 'leave_project', 'leave_team', 'leave_org']) pushService.on(event, check)
  // Nobody tells what came while there was no connection.
  pushService.onConnected(check)
  // Nor what was read on another device meanwhile.
  addEventListener('focus', check)
  appEvents.on('appContextUpdate', () => notifications.updateUnreadCount())
  session.onEnd(() => notifications.reset())
}
