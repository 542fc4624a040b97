/*
 * Keeps the list of notices above the application and offers a method for each known kind. They
 * all go through `open`, which adds a handle to the reactive list, announces it by an event and
 * returns it, so that the caller can close that very banner later. `showStandingNotices` opens
 * those that depend on the browser or on impersonation, once the user or the configuration has
 * arrived.
 */
import { shallowReactive } from 'vue'
import { appEvents } from '@/app/common/appEvents'
import { _ } from '@/app/common/translation'
import { Injectable, type Services } from '@/app/registry'
import { links } from '@/links'
import { session } from '@/store'

declare module '@/app/registry' {
  interface Services {
    systemTopBanner: SystemTopBanner
  }
}
declare module '@/app/common/appEvents' {
  interface AppEvents {
    openSystemTopBanner: [handle: BannerHandle]
  }
}

export interface Banner {
  text: string
  /** A strong colour, for what keeps the user from working as usual. */
  isSerious?: boolean
  withIcon?: boolean
  /** The article that explains it. */
  helpUrl?: string
  action?: { label: string; run: () => unknown }
  withClose?: boolean
}

export interface BannerHandle extends Banner {
  name: string
  close(): void
}

/** Notices above the whole application: about the connection, the account or the device. */
export class SystemTopBanner extends Injectable('authentification') {
  /** In the order of opening. */
  readonly banners = shallowReactive<BannerHandle[]>([])

  open(name: string, banner: Banner): BannerHandle {
    // `close` refers to the finished handle, not to the name, so two banners of the same name can
    // be closed one by one.
    const handle = { ...banner, name, close: () => this.close(handle) }
    this.banners.push(handle)
    appEvents.emit('openSystemTopBanner', handle)
    return handle
  }

  /**
   * Handles given out before remain usable: their `close` no longer finds them and does nothing.
   */
  closeAll(): void {
    this.banners.length = 0
  }

  openDeprecatedBrowserBanner(): BannerHandle {
    return this.open('deprecated-browser', {
      text: _(
        'Your browser is not fully compatible with Morvane. We recommend using the latest versions of current browsers.',
      ),
      isSerious: true,
      withIcon: true,
      helpUrl: links.browserHelp,
      withClose: true,
    })
  }

  openImpersonateBanner(): BannerHandle {
    // Wrapped in a function so that the user is switched when the action runs, not when the banner
    // opens.
    const stop = () => this.authentification.switchUser('/admin/impersonate/cancel')
    return this.open('impersonate', {
      text: _('You are impersonating the current user as a super admin.'),
      isSerious: true,
      action: { label: _('Stop impersonation'), run: stop },
    })
  }

  /**
   * Has neither an action nor `withClose`, so it stays until its handle is closed or `closeAll` is
   * called.
   */
  openAccessingAsSystemAdminBanner(): BannerHandle {
    return this.open('accessing-as-system-admin', {
      text: _('You are accessing this content as a Morvane admin'),
      isSerious: true,
    })
  }

  /**
   * Reads the reactive list, so a computed value or template that asks follows the opening and
   * closing. The name must stay the same as in `openSessionLapsedBanner`.
   */
  get saysSessionLapsed(): boolean {
    return this.banners.some(({ name }) => name === 'session-lapsed')
  }

  openSessionLapsedBanner(): BannerHandle {
    return this.open('session-lapsed', {
      text: _('Your session has expired. Log in again to go on.'),
      isSerious: true,
      action: { label: _('Login'), run: () => this.authentification.login() },
    })
  }

  openRealTimeIssueBanner(): BannerHandle {
    return this.open('real-time-issue', {
      text: _('Cannot connect to Morvane servers. Please check your Internet connection or contact support'),
      isSerious: true,
      withIcon: true,
      helpUrl: links.realTimeHelp,
    })
  }

  /**
   * Not marked as serious, unlike the banner for real-time trouble: the user can go on working,
   * with some features disabled.
   */
  openOfflineBanner(): BannerHandle {
    return this.open('offline', {
      text: _('You are offline, some features may be disabled'),
      withIcon: true,
      helpUrl: links.realTimeHelp,
    })
  }

  private close(handle: BannerHandle): void {
    // The array is only shallowly reactive, so it holds the handles themselves and the search by
    // identity finds them.
    const index = this.banners.indexOf(handle)
    // Without the check a second `close` would give -1, and `splice` would remove the last banner,
    // which is another one.
    if (index >= 0) this.banners.splice(index, 1)
  }
}

/** What stays true for the whole run. */
export function showStandingNotices({
  config,
  currentUser,
  deviceDetector,
  systemTopBanner,
}: Services): void {
  void currentUser.then(() => {
    if (deviceDetector.isIE()) systemTopBanner.openDeprecatedBrowserBanner()
  })
  void config.then(() => {
    // Looked at only after the configuration has loaded. Without impersonation there is no banner
    // and nothing to end with the session.
    if (!config.impersonating_from) return
    const banner = systemTopBanner.openImpersonateBanner()
    // Whoever signs in next, on this same page, is themselves.
    session.onEnd(() => banner.close())
  })
}
