import { _ } from '../translation'
import { ColorPalette } from './colorPalette'
import type { MenuConfig, MenuItemSpec, MenuPanelOptions, MenuTabSpec } from './types'

/** An entry that is no bare "--". */
export type ItemSpec = Exclude<MenuItemSpec, string>
export type MenuItemType = NonNullable<ItemSpec['type']> | 'separator'

/** An entry as the menu shows it. */
export interface MenuItem {
  spec: ItemSpec
  /** Absent when the entry says nothing: its row stays empty. */
  type?: MenuItemType
  /** The level of the panel that the item opens. */
  submenu?: string
  /** Choosing the item opens its submenu. */
  opensSubmenu?: boolean
  /** What unfolds under the item. */
  items?: MenuItem[]
}

/** The fields that make an entry what it is; the first one that is set counts. */
const tellingFields = [
  ['desc', 'desc'],
  ['selectbox', 'selectbox'],
  ['imagepicker', 'imagepicker'],
  ['checkbox', 'checkbox'],
  ['input', 'input'],
  ['content', 'input'],
  ['filepicker', 'filepicker'],
  ['datepicker', 'datepicker'],
  ['iconpicker', 'iconpicker'],
  ['colorpicker', 'colorpicker'],
  ['component', 'component'],
] as const

export function itemType(spec: ItemSpec): MenuItemType | undefined {
  if (spec.type) return spec.type
  const telling = tellingFields.find(([field]) => spec[field])
  if (telling) return telling[1]
  if (spec.label === '--') return 'separator'
  if (spec.label || spec.buttons) return 'default'
  return spec.subheader ? 'subheader' : undefined
}

interface SubmenuSpec {
  config: MenuConfig<MenuItemSpec> | MenuConfig<MenuTabSpec>
  options: MenuPanelOptions & { withTabs?: boolean }
}

/** The panel that an item opens: its own, or the one that its type brings along. */
export function submenuOf(spec: ItemSpec, params: () => unknown): SubmenuSpec | undefined {
  if (spec.submenu) {
    return { config: spec.submenu, options: { title: spec.title || spec.label, ...spec.options } }
  }
  if (spec.colorpicker && spec.hasColorPalette) {
    return {
      config: () => () => [
        {
          component: ColorPalette,
          params: { defaultColor: spec.getValue() },
          onUpdate: ({ color }: { color: string | null }) => spec.action(undefined, color, spec, params()),
        },
      ],
      options: { title: _('Choose a color'), ...spec.options },
    }
  }
  if (spec.iconpicker && spec.extended) {
    const completeSet: MenuItemSpec = {
      ...spec,
      icons: undefined,
      extended: false,
      completeSet: true,
      options: undefined,
    }
    return { config: () => () => [completeSet], options: { title: _('Choose an icon'), ...spec.options } }
  }
}

/** The name under which buttons reach the opener of an item's submenu. */
export const openerName = ({ submenuKey: key }: ItemSpec): string =>
  key ? `open${key[0].toUpperCase()}${key.slice(1)}Submenu` : 'openSubmenu'

/** Whether an item with a submenu has nothing else that a click on it could do. */
export const opensSubmenu = (spec: ItemSpec): boolean =>
  !spec.action &&
  !spec.input &&
  !spec.buttons?.some(({ action }) => typeof action === 'string' && action.includes('Submenu'))
