import { tileExtras } from '@/app/card/cardLabels'
import type { MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import { rootScreen } from '@/app/screen'
import type { ViewModeDescriptor } from '../projectViewModes'
import { optionTick } from './modeMenuItems'

/** A tick for each column, and for the two counters beside the titles. */
export const columnTicks = (): MenuItemSpec[] =>
  services.projectViewsAttributeVisibility.getMenuItems(
    tileExtras().filter(([name]) => name === '__comments__' || name === '__children__'),
  )

export const tableViewMode = (): ViewModeDescriptor => ({
  name: 'table',
  directive: 'board-table-view',
  navComponent: 'board-nav-view',
  title: _('Table'),
  description: _('Spreadsheet like view to easily manage data'),
  icon: 'table',
  color: '#036351',
  category: 'cards',
  showInTemplateLibrary: true,
  filterable: true,
  groupable: true,
  menu: () => ({
    config: [
      {
        label: _('Visible columns'),
        icon: 'eye-slash',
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
