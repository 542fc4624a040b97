import { _ } from '@/app/common/translation'
import type { ViewModeDescriptor } from '../projectViewModes'

export const filesViewMode = (): ViewModeDescriptor => ({
  name: 'files',
  directive: 'board-files-view',
  navComponent: 'board-nav-view-files',
  title: _('Files'),
  icon: 'bi-folder',
  color: '#0ec0de',
  mobileReadOnly: true,
})
