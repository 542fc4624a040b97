import { _ } from '@/app/common/translation'
import type { CardsViewModeDescriptor } from './cardsViewModes'

export const calendarMode = (): CardsViewModeDescriptor => ({
  name: 'calendar',
  title: _('Calendar'),
  icon: 'calendar',
  component: 'cards-view-calendar',
  navComponent: 'cards-view-nav-cards',
  project_category: 'plan',
})
