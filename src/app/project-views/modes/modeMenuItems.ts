/*
 * Makes the menu items that several card modes have in common. Ticks go through the options of the
 * open view, while minimizing and maximizing are broadcast from the root screen and leave these
 * options alone. A mode puts the parts together in its own menu.
 */
import { tileExtras } from '@/app/card/cardLabels'
import type { MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import { rootScreen } from '@/app/screen'

/**
 * What a tick may add to or replace in the item that optionTick makes.
 */
interface Tick {
  value?: () => boolean
  enabled?: () => boolean
  offline?: boolean
  small?: string
}

/**
 * Asked for at each use and not kept, so an item made earlier still acts on the options that the
 * board context returns now.
 */
export const modeOptions = () => services.boardContext.getViewModeOptions()

/**
 * The extras are spread last, so a value given there wins over the plain reading of the option. An
 * option that is not set shows as unticked.
 */
export const optionTick = (label: string, name: string, more?: Tick): MenuItemSpec => ({
  label,
  checkbox: true,
  value: () => !!modeOptions().get(name),
  toggle: () => modeOptions().toggle(name),
  ...more,
})

export function tileFieldsItem(): MenuItemSpec {
  const fields = services.projectViewsAttributeVisibility
  return {
    label: _('Select fields to show on cards'),
    icon: 'eye-slash',
    // The outer function returns another one, so the fields are listed when that one runs and not
    // when this item is made.
    submenu: () => () => fields.getMenuItems(tileExtras()),
    options: { watch: fields.getWatcher() },
  }
}

export function visibilityItems(): MenuItemSpec[] {
  return [
    { label: '--' },
    { subheader: _('Visibility of cards') },
    optionTick(_('Show ungrouped cards'), 'showUngroupedCards'),
    ...services.boardFilterMenuCommonItems.get(),
  ]
}

/** The mode's `own` items come first. It also has its own words for its groups. */
export const displayItems = (
  own: MenuItemSpec[],
  groups: Record<'minimize' | 'maximize', string>,
): MenuItemSpec[] => [
  { label: '--' },
  { subheader: _('Display options') },
  ...own,
  optionTick(_('Show progress'), 'showProgress'),
  optionTick(_('Hide empty groups when filtering'), 'hideEmptyGroups', { offline: false }),
  {
    label: _('Maximize / minimize'),
    submenu: [
      { label: groups.minimize, action: () => rootScreen.broadcast('minimizeAllGroups') },
      { label: groups.maximize, action: () => rootScreen.broadcast('maximizeAllGroups') },
      { label: _('Maximize all cards'), action: () => rootScreen.broadcast('maximizeAllCards') },
      { label: _('Minimize all cards'), action: () => rootScreen.broadcast('minimizeAllCards') },
    ],
  },
]
