import { lazy, needing } from '@/app/common/lazy'
import { openModal, type OpenDialog } from '@/app/common/modal'
import { oneDialog } from '@/app/common/panels/oneDialog'
import type { StoredOrg } from '@/app/org/orgStore'
import { Injectable } from '@/app/registry'

declare module '@/app/registry' {
  interface Services {
    orgSettingsModal: OrgSettingsModal
  }
}

const Dialog = lazy(needing('cards', () => import('./OrgSettingsModal.vue')))

export class OrgSettingsModal extends Injectable('router') {
  private readonly show = oneDialog<number, void>()

  /** Answers nothing when the settings of this organisation are open already. */
  open(org: StoredOrg, panel?: string | null): OpenDialog<void> | undefined {
    return this.show(org.id, () => {
      const dialog = openModal(Dialog, { org, panel }, { size: 'large' })
      // "Back" must not leave the dialog standing over another page.
      const off = this.router.afterEach((to, from, failure) => {
        if (!failure && to.path !== from.path) dialog.close(undefined)
      })
      dialog.then(off, off)
      return dialog
    })
  }
}
