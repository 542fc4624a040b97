import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { CardsViewModeDescriptor } from './cardsViewModes'

export const reportMode = (): CardsViewModeDescriptor => ({
  name: 'report',
  title: _('Dashboard'),
  icon: 'bar-chart',
  component: 'cards-view-report',
  navComponent: 'cards-view-nav-report',
  getSettings: () => services.cardsViewReportSettings.get(),
})
