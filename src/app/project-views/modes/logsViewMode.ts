import { _ } from '@/app/common/translation'
import type { ViewModeDescriptor } from '../projectViewModes'

export const logsViewMode = (): ViewModeDescriptor => ({
  name: 'logs',
  directive: 'board-logs-view',
  navComponent: 'board-nav-view-logs',
  title: _('Logs'),
  icon: 'mvfi-logs',
  color: '#0ec0de',
})
