/*
 * Shows the unread announcements in a dialog, oldest first, one after the other. `open` picks the
 * version, `openVersion` shows it and has it marked as read when the dialog ends, and `shown`
 * keeps a repeated call from opening the same one twice.
 */
import { lazy } from '@/app/common/lazy'
import { Dismissed, openModal, type OpenDialog } from '@/app/common/modal/openModal'
import { translation } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import { compareVersions } from './releaseNotes'

declare module '@/app/registry' {
  interface Services {
    releaseModal: ReleaseModal
  }
}

const ReleaseDialog = lazy(() => import('./ReleaseDialog.vue'))

/** The releases that have an announcement, and the languages in which it is written. */
const releaseModals = [
  { version: '7.0.0', locales: ['en', 'fr'] },
  { version: '7.2.0', locales: ['en', 'fr'] },
  { version: '8.12.0', locales: ['en', 'fr'] },
  { version: '10.0.0', locales: ['en'] },
]

export class ReleaseModal extends Injectable('releaseNotes') {
  private shown?: { version: string; dialog: OpenDialog<unknown> }

  hasNewRelease(): boolean {
    return this.unread().length > 0
  }

  /** Shows the oldest announcement that the user has not seen. */
  open(): void {
    // For a reader of 7.2.0, `oldest` is '8.12.0' and `later` is ['10.0.0'].
    const [oldest, ...later] = this.unread()
    // A page that sets its own address is no reason to take away what is being read.
    if (this.shown?.version === oldest) return
    // Comes before the test for nothing unread, so that an announcement read in the meantime is
    // closed even when no other follows.
    this.shown?.dialog.dismiss()
    if (!oldest) return
    // A dialog that ends with a rejection skips this step, so the next announcement waits for
    // another call of `open`.
    void this.openVersion(oldest).then(() => later.length && setTimeout(() => this.open()))
  }

  async openVersion(version: string): Promise<void> {
    const { locale } = translation
    const isTranslated = releaseModals
      .find((release) => release.version === version)
      ?.locales.includes(locale)
    // Dots become hyphens because a dot would begin another class in a CSS selector: 7.2.0 gives
    // release-modal-v7-2-0.
    const dialog = openModal(
      ReleaseDialog,
      { version, locale: isTranslated ? locale : 'en' },
      {
        windowClass: `release-modal release-modal-v${version.replaceAll('.', '-')}`,
        ofApplication: true,
      },
    )
    this.shown = { version, dialog }
    let isSignedIn = true
    try {
      await dialog
    } catch (ending) {
      // Signing out leaves the version unread; all other endings, a plain dismissal included,
      // count as read.
      isSignedIn = !(ending instanceof Dismissed && ending.reason === 'signed out')
      throw ending
    } finally {
      // A newer dialog may have taken the place of this one, and must stay noted.
      if (this.shown?.dialog === dialog) this.shown = undefined
      if (isSignedIn) this.releaseNotes.markReleaseNotesForVersionAsRead(version)
    }
  }

  private unread(): string[] {
    return releaseModals
      .map(({ version }) => version)
      .filter((version) => !this.releaseNotes.isReleaseNotesForVersionRead(version))
      .sort(compareVersions)
  }
}
