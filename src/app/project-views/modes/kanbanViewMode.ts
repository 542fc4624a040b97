/*
 * Builds the descriptor of the kanban mode and the menu of its options. The shared kanban
 * definition comes first and the board's own parts are laid over it. Menu items read and write the
 * view mode options when they are used, so a tick follows the open view.
 */
import { lazy } from '@/app/common/lazy'
import type { MenuItemSpec, MenuSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { BoardNavView } from '@/app/project/board/bar/cardTools'
import { services } from '@/app/registry'
import { kanban } from '@/app/view-modes/kanban/mode'
import type { ViewModeDescriptor } from '../projectViewModes'
import { displayItems, modeOptions, optionTick, tileFieldsItem, visibilityItems } from './modeMenuItems'

/**
 * The three densities work like radio buttons: each writes its own value to one option, so
 * choosing Large unticks Compact. Pressing the ticked one writes the same value again and does not
 * clear it.
 */
const density = (label: string, description: string, value: 'compact' | 'large' | null): MenuItemSpec[] => [
  {
    label,
    checkbox: true,
    // A view without the option gives undefined, which becomes null here and so ticks Normal.
    value: () => (modeOptions().get('displayDensity') ?? null) === value,
    toggle: () => modeOptions().update('displayDensity', value),
  },
  { desc: description },
]

const kanbanMenu = (): MenuSpec => ({
  config: [
    tileFieldsItem(),
    {
      label: _('Select display density'),
      icon: 'bi-reception-4',
      submenu: [
        ...density(_('Normal'), _('A good balance between space and information density'), null),
        ...density(_('Compact'), _('A dense layout allowing you to see a lot of cards at once'), 'compact'),
        ...density(_('Large'), _('A lot of space for a very easy to read layout'), 'large'),
      ],
    },
    ...visibilityItems(),
    ...displayItems(
      [
        optionTick(_('Stretch columns to fill space'), 'stretched', {
          small: services.deviceDetector.isFirefox() ? _('Experimental on Firefox') : undefined,
        }),
        optionTick(_('Adapt swimlanes height to content'), 'swimlanes_fixed_height', {
          // The tick is the reverse of the option: absent or false shows as ticked. Only the
          // reading is replaced, and toggle still flips the stored value.
          value: () => !modeOptions().get('swimlanes_fixed_height'),
          // Without a second grouping the comparison is undefined === false, so the item is
          // disabled, as it is for a grouping by nothing.
          enabled: () => services.boardContext.getSecondGroupBy()?.isNothing() === false,
        }),
      ],
      { minimize: _('Minimize all columns'), maximize: _('Maximize all columns') },
    ),
  ],
})

const BoardKanbanView = lazy(() => import('./BoardKanbanView.vue'))

export const kanbanViewMode = (): ViewModeDescriptor => ({
  ...kanban(),
  component: BoardKanbanView,
  navComponent: BoardNavView,
  description: _('A visual way to manage your projects and workflows'),
  color: '#036351',
  category: 'cards',
  showInTemplateLibrary: true,
  filterable: true,
  menu: kanbanMenu,
})
