/*
 * Holds the open notices in one reactive list. Opening appends a banner and returns a handle, and
 * closing through the handle takes out that same object, so whoever opened a notice can remove it
 * without knowing its place.
 */
import { shallowReactive } from 'vue'
import { Injectable } from '@/app/registry'

declare module '@/app/registry' {
  interface Services {
    systemTopBanner: SystemTopBanner
  }
}

export interface Banner {
  text: string
  /** Leads to the help pages. */
  hasHelp?: boolean
  action?: { label: string; run: () => unknown }
}

export interface BannerHandle {
  close(): void
}

/** Notices at the top of the page, about the state of the whole application. */
export class SystemTopBanner extends Injectable('authentification', 'baseUrl', 'translation') {
  /**
   * Adding and removing is tracked, but changing a field of an open banner is not.
   */
  readonly banners = shallowReactive<Banner[]>([])

  openOfflineBanner(): BannerHandle {
    return this.open({
      text: this.translation._('You are offline, some features may be disabled'),
      hasHelp: true,
    })
  }

  openRealTimeIssueBanner(): BannerHandle {
    const text = this.translation._(
      'Cannot connect to Morvane servers. Please check your Internet connection or contact support',
    )
    return this.open({ text, hasHelp: true })
  }

  openImpersonateBanner(): BannerHandle {
    const { _ } = this.translation
    const stop = async () => {
      // Awaited first, because the next line leaves the page and would cut the clearing short.
      await this.authentification.clearStorageBeforeLogout()
      location.assign(this.baseUrl.join('/admin/impersonate/cancel'))
    }
    return this.open({
      text: _('You are impersonating the current user as a super admin.'),
      action: { label: _('Stop impersonation'), run: stop },
    })
  }

  open(banner: Banner): BannerHandle {
    this.banners.push(banner)
    return { close: () => this.close(banner) }
  }

  close(banner: Banner): void {
    const index = this.banners.indexOf(banner)
    // A second close finds -1 and does nothing. Without the check, splice(-1, 1) would remove the
    // last banner, whoever opened it.
    if (index >= 0) this.banners.splice(index, 1)
  }
}
