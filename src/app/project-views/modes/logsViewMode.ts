/*
 * Describes the logs mode. Its components are imported inside functions handed to lazy, and the
 * navigation part is also exported by itself.
 */
import { lazy } from '@/app/common/lazy'
import { _ } from '@/app/common/translation'
import type { ViewModeDescriptor } from '../projectViewModes'

const BoardLogsView = lazy(() => import('../logs/BoardLogsView.vue'))
export const BoardNavViewLogs = lazy(() => import('../logs/BoardNavViewLogs.vue'))

export const logsViewMode = (): ViewModeDescriptor => ({
  name: 'logs',
  component: BoardLogsView,
  navComponent: BoardNavViewLogs,
  title: _('Logs'),
  icon: 'mvfi-logs',
  color: '#0ec0de',
})
