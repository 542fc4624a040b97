/*
 * Builds the descriptor of the table mode and its menu. Columns are ticked through the same
 * visibility service that other card modes use for the fields on cards, here with fewer extras.
 * Minimizing and maximizing tables is broadcast from the root screen as it is for other groups.
 */
import { tileExtras } from '@/app/card/cardLabels'
import { lazy } from '@/app/common/lazy'
import type { MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { BoardNavView } from '@/app/project/board/bar/cardTools'
import { services } from '@/app/registry'
import { rootScreen } from '@/app/screen'
import { table } from '@/app/view-modes/table/mode'
import type { ViewModeDescriptor } from '../projectViewModes'
import { optionTick } from './modeMenuItems'

/** A tick for each column, and for the two counters beside the titles. */
export const columnTicks = (): MenuItemSpec[] =>
  services.projectViewsAttributeVisibility.getMenuItems(
    tileExtras().filter(([name]) => name === '__comments__' || name === '__children__'),
  )

const BoardTableView = lazy(() => import('./BoardTableView.vue'))

/**
 * The shared table definition is spread first, so the fields below win where both name the same
 * one.
 */
export const tableViewMode = (): ViewModeDescriptor => ({
  ...table(),
  component: BoardTableView,
  navComponent: BoardNavView,
  description: _('Spreadsheet like view to easily manage data'),
  color: '#036351',
  category: 'cards',
  showInTemplateLibrary: true,
  // Put together without displayItems, which would also bring the progress tick and the entries
  // that minimize or maximize cards.
  menu: () => ({
    config: [
      {
        label: _('Visible columns'),
        icon: 'eye-slash',
        // Returns the function itself and not its items, so the ticks are made when the submenu
        // asks for them.
        submenu: () => columnTicks,
        options: { watch: services.projectViewsAttributeVisibility.getWatcher() },
      },
      { label: '--' },
      optionTick(_('Show ungrouped cards'), 'showUngroupedCards'),
      ...services.boardFilterMenuCommonItems.get(),
      { label: '--' },
      optionTick(_('Hide empty groups when filtering'), 'hideEmptyGroups', { offline: false }),
      { label: '--' },
      { label: _('Minimize all tables'), action: () => rootScreen.broadcast('minimizeAllGroups') },
      { label: _('Maximize all tables'), action: () => rootScreen.broadcast('maximizeAllGroups') },
    ],
  }),
})
