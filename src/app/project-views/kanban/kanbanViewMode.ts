/*
 * Describes the mode that shows a board as columns, along with its options menu. Most entries read
 * and write the view mode options by name, while those for descendants and archived cards go
 * through `boardContext`. The entries that minimize or maximize store nothing themselves: they
 * broadcast an event from the root screen, and the lists that listen, such as those of
 * `useGroupList`, react to it.
 */
import type { MenuItemSpec, MenuSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import type { Services } from '@/app/registry'
import { rootScreen } from '@/app/screen'
import type { ViewModeDescriptor } from '../projectViewModes'

/** The options of a board as columns. */
function kanbanMenu({ boardContext, projectViewsAttributeVisibility: fields }: Services): MenuSpec {
  // A function, so that ticks and toggles use the options as they are at that moment and not those
  // from when the menu was built.
  const options = () => boardContext.getViewModeOptions()
  // `offline` is true unless the caller says otherwise, as the entry for hiding empty groups does.
  const tick = (label: string, name: string, offline = true): MenuItemSpec => ({
    label,
    checkbox: true,
    // An option that was never set counts as unticked.
    value: () => !!options().get(name),
    toggle: () => options().toggle(name),
    offline,
  })
  // The three densities behave as one choice, since they compare the same option with their own
  // value. With 'compact' stored, only Compact is ticked, and picking Large overwrites it.
  const density = (label: string, description: string, value: 'compact' | 'large' | null): MenuItemSpec[] => [
    {
      label,
      checkbox: true,
      // Normal is stored as null. A view without the option gives undefined, which is turned into
      // null here so that Normal shows as ticked.
      value: () => (options().get('displayDensity') ?? null) === value,
      toggle: () => options().update('displayDensity', value),
    },
    { desc: description },
  ]
  // Pairs of a key and its label, for things on a card that are offered next to the fields that
  // `getMenuItems` lists.
  const specialFields = [
    ['__ref__', _('Reference')],
    ['__comments__', _('Number of comments')],
    ['__children__', _('Number of child cards')],
    ['__cover__', _('Image cover')],
  ] as const
  return {
    config: [
      {
        label: _('Select fields to show on cards'),
        icon: 'eye-slash',
        // The list of fields is asked for when the inner function runs, and the watcher comes from
        // the same service.
        submenu: () => () => fields.getMenuItems(specialFields),
        options: { watch: fields.getWatcher() },
      },
      {
        label: _('Select display density'),
        icon: 'bi-reception-4',
        submenu: [
          ...density(_('Normal'), _('A good balance between space and information density'), null),
          ...density(_('Compact'), _('A dense layout allowing you to see a lot of cards at once'), 'compact'),
          ...density(_('Large'), _('A lot of space for a very easy to read layout'), 'large'),
        ],
      },
      { label: '--' },
      { subheader: _('Visibility of cards') },
      tick(_('Show ungrouped cards'), 'showUngroupedCards'),
      {
        label: _('Include all descendants'),
        checkbox: true,
        // Not made with `tick`, because this state is read and flipped by methods of
        // `boardContext` instead of by an option's name.
        value: () => boardContext.areAllDescendantsIncluded(),
        toggle: () => boardContext.toggleIncludeAllDescendants(),
      },
      {
        label: _('Include archive cards'),
        checkbox: true,
        value: () => boardContext.areArchivedIncluded(),
        toggle: () => boardContext.toggleIncludeArchived(),
      },
      { label: '--' },
      { subheader: _('Display options') },
      tick(_('Stretch columns to fill space'), 'stretched'),
      tick(_('Show progress'), 'showProgress'),
      tick(_('Hide empty groups when filtering'), 'hideEmptyGroups', false),
      {
        label: _('Maximize / minimize'),
        submenu: [
          { label: _('Minimize all columns'), action: () => rootScreen.broadcast('minimizeAllGroups') },
          { label: _('Maximize all columns'), action: () => rootScreen.broadcast('maximizeAllGroups') },
          { label: _('Maximize all cards'), action: () => rootScreen.broadcast('showAllChildren') },
          { label: _('Minimize all cards'), action: () => rootScreen.broadcast('hideAllChildren') },
        ],
      },
    ],
  }
}

export const kanbanViewMode = (services: Services): ViewModeDescriptor => ({
  name: 'kanban',
  directive: 'board-kanban-view',
  title: _('Kanban'),
  description: _('A visual way to manage your projects and workflows'),
  icon: 'mvfi-kanban',
  color: '#036351',
  category: 'cards',
  showInTemplateLibrary: true,
  filterable: true,
  groupable: true,
  groupableTwice: true,
  // The menu is built when this is called, with the services given to the descriptor.
  menu: () => kanbanMenu(services),
})
