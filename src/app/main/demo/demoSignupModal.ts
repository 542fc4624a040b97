/*
 * Opens the sign-up dialog of the demo for a template, of which only the id is needed. The
 * dialog's code comes by dynamic import.
 */
import { lazy } from '@/app/common/lazy'
import { openModal } from '@/app/common/modal/openModal'
import type { Project } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    demoSignupModal: typeof demoSignupModal
  }
}

const DemoSignupDialog = lazy(() => import('./DemoSignupDialog.vue'))

export const demoSignupModal = {
  open: (template: Pick<Project, 'id'>) =>
    openModal(DemoSignupDialog, { template }, { size: 'small', windowClass: 'demo-signup-modal' }),
}
