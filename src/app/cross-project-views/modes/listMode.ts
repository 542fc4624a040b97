import { _ } from '@/app/common/translation'
import type { CardsViewModeDescriptor } from './cardsViewModes'

export const listMode = (): CardsViewModeDescriptor => ({
  name: 'list',
  title: _('List'),
  icon: 'mvfi-checklist',
  component: 'cards-view-checklist',
  navComponent: 'cards-view-nav-cards',
  groupable: true,
})
