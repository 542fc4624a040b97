import { _ } from '@/app/common/translation'
import type { ViewModeDescriptor } from '../projectViewModes'

declare module '@/app/project/board/boardScope' {
  interface ViewModeOptions {
    /** The form that a view of the mode "form" stands for. The server sets it. */
    formId?: number
    /** The form that is being filled in, in place of the list of forms. */
    requestFormId?: number | null
  }
}

const look = { icon: 'mvfi-form', color: '#0ec0de' }

export const formViewModes = (): ViewModeDescriptor[] => [
  { name: 'forms', directive: 'board-forms-view', title: _('Forms'), ...look, hidden: true },
  { name: 'form', directive: 'board-form-view', title: _('Form'), ...look, shareable: false },
]
