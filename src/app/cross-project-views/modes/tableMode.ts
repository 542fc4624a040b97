import { _ } from '@/app/common/translation'
import type { CardsViewModeDescriptor } from './cardsViewModes'

export const tableMode = (): CardsViewModeDescriptor => ({
  name: 'table',
  title: _('Table'),
  icon: 'table',
  component: 'cards-view-table',
  navComponent: 'cards-view-nav-cards',
  category: 'organize',
  filterable: true,
  groupable: true,
})
