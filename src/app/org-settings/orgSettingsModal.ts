/*
 * Opens the settings of an organisation in a large dialog whose component is imported on demand.
 * The organisation's id is the key by which an open dialog is recognised, and the optional panel
 * name goes along as a prop.
 */
import { lazy, needing } from '@/app/common/lazy'
import { openModal, type OpenDialog } from '@/app/common/modal'
import { oneDialog } from '@/app/common/panels/oneDialog'
import type { StoredOrg } from '@/app/org/orgStore'

declare module '@/app/registry' {
  interface Services {
    orgSettingsModal: OrgSettingsModal
  }
}

const Dialog = lazy(needing('cards', () => import('./OrgSettingsModal.vue')))

export class OrgSettingsModal {
  private readonly show = oneDialog<number, void>()

  /** Answers nothing when the settings of this organisation are open already. */
  open(org: StoredOrg, panel?: string | null): OpenDialog<void> | undefined {
    return this.show(org.id, () => openModal(Dialog, { org, panel }, { size: 'large' }))
  }
}
