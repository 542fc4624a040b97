/*
 * Turns whatever is known of a person, be it a record, a bare name or nothing, into details that
 * can be shown, with the guest picture where there is no other.
 */
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { UserRef } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    activitiesUtils: ActivitiesUtils
  }
}

export interface UserDetails extends Pick<UserRef, 'avatar' | 'display_name' | 'username' | 'special'> {
  id?: number
}

export class ActivitiesUtils extends Injectable('baseUrl') {
  get guestAvatarUrl(): string {
    return this.baseUrl.join('/static/img/guest-avatar.png')
  }

  /** A name and a picture for anybody: also for those who have left, and for nobody. */
  getUserDetails(user?: Partial<UserRef> | string | null): UserDetails {
    if (!user) return { avatar: this.guestAvatarUrl, display_name: _('Unknown'), username: '' }
    // A bare name serves as both names and goes through the same steps once more, without an id.
    if (typeof user === 'string') return this.getUserDetails({ username: user, display_name: user })
    // Defaults apply from left to right, so display_name can fall back on the username read before
    // it.
    const { id, username = '', avatar, display_name = username, deleted, special } = user
    return {
      id,
      username,
      avatar: avatar || this.guestAvatarUrl,
      display_name: deleted ? `${display_name} (${_('deleted')})` : display_name,
      special: !!special,
    }
  }
}
