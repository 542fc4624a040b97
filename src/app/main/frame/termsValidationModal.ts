/*
 * Opens the dialog for the terms and remembers it, so that there is one at a time.
 */
import { openModal, type OpenDialog } from '@/app/common/modal'
import TermsDialog from './TermsDialog.vue'

declare module '@/app/registry' {
  interface Services {
    termsValidationModal: TermsValidationModal
  }
}

/** Asks the user to accept changed terms of use. */
export class TermsValidationModal {
  private dialog?: OpenDialog<unknown>

  open(): Promise<unknown> {
    // An earlier dialog is dismissed first, otherwise a second call would put another on top of
    // it.
    this.dialog?.dismiss()
    this.dialog = openModal(
      TermsDialog,
      {},
      { backdrop: 'static', windowClass: 'terms-validation-modal', ofApplication: true },
    )
    return this.dialog
  }
}
