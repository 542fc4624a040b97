/*
 * Builds the descriptor of the list mode from the shared list definition, with the board's
 * components and menu laid over it.
 */
import { lazy } from '@/app/common/lazy'
import { _ } from '@/app/common/translation'
import { BoardNavView } from '@/app/project/board/bar/cardTools'
import { list } from '@/app/view-modes/list/mode'
import type { ViewModeDescriptor } from '../projectViewModes'
import { displayItems, tileFieldsItem, visibilityItems } from './modeMenuItems'

const BoardListView = lazy(() => import('./BoardListView.vue'))

export const listViewMode = (): ViewModeDescriptor => ({
  ...list(),
  component: BoardListView,
  navComponent: BoardNavView,
  description: _('Easiest way to manage todo lists'),
  color: '#036351',
  category: 'cards',
  showInTemplateLibrary: true,
  filterable: true,
  // The empty array means that lists add no display options of their own; the shared ticks and the
  // minimize and maximize entries still appear.
  menu: () => ({
    config: [
      tileFieldsItem(),
      ...visibilityItems(),
      ...displayItems([], { minimize: _('Minimize all lists'), maximize: _('Maximize all lists') }),
    ],
  }),
})
