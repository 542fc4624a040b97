import { lazy } from '@/app/common/lazy'
import { report } from '@/app/reports/mode'
import type { ViewModeDescriptor } from '../projectViewModes'

const BoardReportView = lazy(() => import('@/app/reports/hosts/BoardReportView.vue'))
const BoardNavViewReport = lazy(() => import('@/app/reports/hosts/BoardNavViewReport.vue'))

export const reportViewMode = (): ViewModeDescriptor => ({
  ...report(),
  component: BoardReportView,
  navComponent: BoardNavViewReport,
  icon: 'line-chart',
  color: '#0ec0de',
  mobileReadOnly: true,
  confirmViewReset: ({ mode_options }) =>
    !!(mode_options?.widgets as unknown[] | undefined)?.length || !!mode_options?.title,
})
