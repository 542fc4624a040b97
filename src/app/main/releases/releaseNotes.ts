/*
 * Decides whether an announcement has been seen by comparing its version with a single stored one.
 * A stored mark that is no version gives way to the version of the server; when that fails too,
 * everything counts as read.
 */
import { write } from '@/app/common/records/write'
import { Injectable } from '@/app/registry'
import { session } from '@/store/session'

declare module '@/app/registry' {
  interface Services {
    releaseNotes: ReleaseNotes
  }
}
declare module '../session/config' {
  interface ServerConfig {
    version?: string
  }
}

/**
 * Digits compare as numbers, so '8.12.0' comes before '10.0.0', which plain string order would
 * reverse.
 */
export const compareVersions = (one: string, other: string): number =>
  one.localeCompare(other, 'en', { numeric: true })

/** "9.1.0-beta" is 9.1.0. */
function plainVersion(text = ''): string | undefined {
  if (/^\d+\.\d+\.\d+$/.test(text)) return text
  // A text such as 'dev' gives undefined, which sends the caller on to its next source.
  return text.includes('-') ? text.split('-')[0] : undefined
}

/** Which announcements the user has seen. To have seen one is to have seen all before it. */
export class ReleaseNotes extends Injectable('config', 'currentUser', 'currentUserAppParams', 'userService') {
  isReleaseNotesForVersionRead(version: string): boolean {
    const stored = this.latestRead()
    // To a new user, nothing is news.
    if (!stored) return true
    const latest = plainVersion(stored) ?? plainVersion(this.config.version)
    if (latest) return compareVersions(version, latest) <= 0
    console.warn(`Release notes for ${version} are ignored as no version can be identified`)
    return true
  }

  markReleaseNotesForVersionAsRead(version: string): void {
    // Keeps the mark from moving back: with 10.0.0 stored, marking 8.12.0 sends nothing.
    if (this.isReleaseNotesForVersionRead(version)) return
    const { currentUser } = this
    void write({
      send: this.userService.mark_release_version_as_read(version).post,
      done: session.guard(() =>
        currentUser.set({ app_params: { ...currentUser.app_params, release_notes_version_read: version } }),
      ),
      // It will show once more.
      failed: () => {},
    })
  }

  private latestRead(): string | null {
    const { currentUser, currentUserAppParams: params } = this
    const isOldHand =
      params.get('latest_read_release_modal_date') || currentUser.onboarded?.includes('project')
    // Earlier users without a mark start from 7.0.0, so 7.2.0 is the first news for them.
    return params.get<string>('release_notes_version_read') ?? (isOldHand ? '7.0.0' : null)
  }
}
