import { _ } from '@/app/common/translation'
import type { ViewModeDescriptor } from '../projectViewModes'

export const journalViewMode = (): ViewModeDescriptor => ({
  name: 'activities',
  directive: 'board-activities-view',
  navComponent: 'board-nav-view-activities',
  title: _('Journal'),
  icon: 'mvfi-journal',
  color: '#0ec0de',
})
