import { lazy } from '@/app/common/lazy'
import { openModal, type OpenDialog } from '@/app/common/modal'

declare module '@/app/registry' {
  interface Services {
    searchModal: SearchModal
  }
}

const SearchDialog = lazy(() => import('./SearchDialog.vue'))

/** The quick search as a dialog. There is one at most. */
export class SearchModal {
  private dialog?: OpenDialog<unknown>

  open(): Promise<unknown> {
    this.dialog?.dismiss('opened again')
    return (this.dialog = openModal(SearchDialog, {}, { windowClass: 'search-modal' }))
  }
}
