/*
 * Opens the dialogue about creating cards by email for a given workspace, with its component
 * behind a dynamic import, and adds the types for this service and its server setting.
 */
import { lazy } from '@/app/common/lazy'
import { openModal } from '@/app/common/modal'
import type { Project } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    createCardByEmailModal: typeof createCardByEmailModal
  }
}
declare module '@/app/main/session/config' {
  interface ServerConfig {
    /** Where the server takes messages that become cards. */
    email_inbound_domain?: string | null
  }
}

const CardsByEmailModal = lazy(() => import('./CardsByEmailModal.vue'))

export const createCardByEmailModal = {
  open: (project: Project) => openModal(CardsByEmailModal, { project }),
}
