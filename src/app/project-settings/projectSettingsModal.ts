/*
 * Opens the settings dialog of a project and, on request, ties it to a hash in the address. `open`
 * gets the dialog through `show` and settles when it is drawn or has ended, whichever comes first.
 * `followAddress` sets the hash, closes the dialog once navigation leaves it, and waits for the
 * hash to be cleared.
 */
import { lazy } from '@/app/common/lazy'
import { openModal, type OpenDialog } from '@/app/common/modal'
import { clearHashAfter } from '@/app/common/panels/clearHashAfter'
import { oneDialog } from '@/app/common/panels/oneDialog'
import { Injectable } from '@/app/registry'
import type { Project } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    projectSettingsModal: ProjectSettingsModal
  }
}

const Dialog = lazy(() => import('./ProjectSettingsModal.vue'))
const HASH = '#settings'

export class ProjectSettingsModal extends Injectable('router') {
  private readonly show = oneDialog<Project, boolean>()

  /**
   * Settles once the dialog is drawn. The panel's name may be followed by an argument: "models/12". With
   * `updateLocation` the address says that the settings are open for as long as they are.
   */
  open(project: Project, panel?: string | null, updateLocation = false): Promise<void> {
    return new Promise((onShown) => {
      const options = { size: 'large', windowClass: 'project-settings-modal' } as const
      const dialog = this.show(project, () => openModal(Dialog, { project, panel, onShown }, options))
      // Without a dialog nothing else would settle the promise.
      if (!dialog) return onShown()
      const ended = updateLocation ? this.followAddress(dialog) : dialog
      // Covers a dialog that ends before it is drawn. After an earlier `onShown` this one has no
      // effect.
      void Promise.allSettled([ended]).then(() => onShown())
    })
  }

  private async followAddress(dialog: OpenDialog<boolean | undefined>): Promise<void> {
    const { router } = this
    const { hash, query } = router.currentRoute.value
    if (hash !== HASH) await router.replace({ query, hash: HASH })
    // A failed navigation doesn't count as leaving.
    const off = router.afterEach((to, _from, failure) => {
      if (!failure && to.hash !== HASH) dialog.close(true)
    })
    // Removed on either outcome, or later navigation would still try to close this dialog.
    dialog.then(off, off)
    await clearHashAfter(dialog, HASH)
  }
}
