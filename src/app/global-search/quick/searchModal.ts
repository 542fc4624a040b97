import { lazy } from '@/app/common/lazy'
import { openModal, type OpenDialog } from '@/app/common/modal'

declare module '@/app/registry' {
  interface Services {
    searchModal: SearchModal
  }
}

const SearchDialog = lazy(() => import('./SearchDialog.vue'))

/** The quick search as a dialog, which may begin with a search. There is one at most. */
export class SearchModal {
  private dialog?: OpenDialog<unknown>

  open(query?: string): Promise<unknown> {
    this.dialog?.dismiss('opened again')
    return (this.dialog = openModal(SearchDialog, { query }, { windowClass: 'search-modal' }))
  }
}
