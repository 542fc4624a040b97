import { _ } from '@/app/common/translation'
import type { ViewModeDescriptor } from '../projectViewModes'
import { displayItems, tileFieldsItem, visibilityItems } from './modeMenuItems'

export const listViewMode = (): ViewModeDescriptor => ({
  name: 'list',
  directive: 'board-list-view',
  navComponent: 'board-nav-view',
  title: _('List'),
  description: _('Easiest way to manage todo lists'),
  icon: 'mvfi-checklist',
  color: '#036351',
  category: 'cards',
  showInTemplateLibrary: true,
  filterable: true,
  groupable: true,
  menu: () => ({
    config: [
      tileFieldsItem(),
      ...visibilityItems(),
      ...displayItems([], { minimize: _('Minimize all lists'), maximize: _('Maximize all lists') }),
    ],
  }),
})
