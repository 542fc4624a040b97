import { _ } from '@/app/common/translation'
import type { CardsViewModeDescriptor } from './cardsViewModes'

export const kanbanMode = (): CardsViewModeDescriptor => ({
  name: 'kanban',
  title: _('Kanban'),
  icon: 'mvfi-kanban',
  component: 'cards-view-kanban',
  navComponent: 'cards-view-nav-cards',
  groupable: true,
  groupableTwice: true,
})
