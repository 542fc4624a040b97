import { lazy } from '@/app/common/lazy'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { ViewModeDescriptor } from '../projectViewModes'

declare module '@/app/project/board/boardScope' {
  interface ViewModeOptions {
    /** The form that a view of the mode "form" stands for. The server sets it. */
    formId?: number
    /** The form that is being filled in, in place of the list of forms. */
    requestFormId?: number | null
  }
}

const BoardFormsView = lazy(() => import('@/app/requests/board/BoardFormsView.vue'))
const BoardFormView = lazy(() => import('@/app/requests/board/BoardFormView.vue'))

const look = { icon: 'mvfi-form', color: '#0ec0de' }

export const formViewModes = (): ViewModeDescriptor[] => [
  { name: 'forms', component: BoardFormsView, title: _('Forms'), ...look, hidden: true },
  {
    name: 'form',
    component: BoardFormView,
    title: _('Form'),
    ...look,
    shareable: false,
    // The view brings a new form.
    mayAdd: (project) => services.rolePermissions.isAllowedInProject(project, 'request_form', 'CREATE'),
  },
]
