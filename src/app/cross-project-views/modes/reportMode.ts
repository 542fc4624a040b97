/*
 * Builds the dashboard mode from the shared report mode, with its own icon, component and bar.
 */
import { lazy } from '@/app/common/lazy'
import { services } from '@/app/registry'
import { report } from '@/app/reports/mode'
import type { CardsViewModeDescriptor } from './cardsViewModes'

const CardsViewReport = lazy(() => import('@/app/reports/hosts/CardsViewReport.vue'))
const CardsViewNavReport = lazy(() => import('@/app/reports/hosts/CardsViewNavReport.vue'))

export const reportMode = (): CardsViewModeDescriptor => ({
  ...report(),
  icon: 'bar-chart',
  component: CardsViewReport,
  navComponent: CardsViewNavReport,
  // The service is looked up on each call, not when the mode is built.
  getSettings: () => services.cardsViewReportSettings.get(),
})
