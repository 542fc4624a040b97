import { _ } from '@/app/common/translation'
import type { ViewModeDescriptor } from '../projectViewModes'

export const reportViewMode = (): ViewModeDescriptor => ({
  name: 'report',
  directive: 'board-report-view',
  navComponent: 'board-nav-view-report',
  title: _('Dashboard'),
  icon: 'line-chart',
  color: '#0ec0de',
  mobileReadOnly: true,
  confirmViewReset: ({ mode_options }) =>
    !!(mode_options?.widgets as unknown[] | undefined)?.length || !!mode_options?.title,
})
