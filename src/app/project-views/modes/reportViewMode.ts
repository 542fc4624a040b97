/*
 * Builds the descriptor of the report mode on top of the shared report definition. Before an
 * unsaved report is given up, its title and widgets are compared with those of the view it came
 * from.
 */
import { lazy } from '@/app/common/lazy'
import { report } from '@/app/reports/mode'
import type { ReportWidget } from '@/app/reports/widgets'
import { services } from '@/app/registry'
import type { View } from '@/services/records'
import { isEqual } from '@/store'
import type { ViewModeDescriptor } from '../projectViewModes'

const BoardReportView = lazy(() => import('@/app/reports/hosts/BoardReportView.vue'))
const BoardNavViewReport = lazy(() => import('@/app/reports/hosts/BoardNavViewReport.vue'))

/** Without what changes when somebody only looks at a chart enlarged. */
const builtOn = (view: View | null) => ({
  title: view?.mode_options?.title || undefined,
  widgets: ((view?.mode_options?.widgets ?? []) as ReportWidget[]).map(
    ({ title, chart, options, filter, position }) => ({ title, chart, options, filter, position }),
  ),
})

export const reportViewMode = (): ViewModeDescriptor => ({
  ...report(),
  component: BoardReportView,
  navComponent: BoardNavViewReport,
  icon: 'line-chart',
  color: '#0ec0de',
  mobileReadOnly: true,
  // When the source view is not found, the comparison is with no title and no widgets: a draft
  // with one widget then asks, an empty one does not.
  confirmViewReset: (view) => !isEqual(builtOn(view), builtOn(services.viewStore.tryGet(view.from_view_id))),
})
