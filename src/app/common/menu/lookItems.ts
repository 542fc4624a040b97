import { sameColor } from '../colorPicker/colors'
import { _ } from '../translation'
import type { MenuItemSpec, MenuWatch } from './types'

/** The icon or the colour of a record. Picks are saved unless they change nothing, and the menu stays open. */
interface Look {
  get: () => string | null
  /** Its promise tells of a refusal. */
  save: (value: string | null) => unknown
  /** Fires when the record changes. */
  watch: MenuWatch
  help?: string
}

export const colorPicker = ({ get, save, watch }: Look) =>
  ({
    colorpicker: true,
    getValue: get,
    watcher: watch,
    action: (_event: Event | undefined, color: string | null) => sameColor(color, get()) || save(color),
    noCloseAfterAction: true,
  }) as const

export const colorItems = (look: Look): MenuItemSpec[] => [
  { subheader: _('Background color'), help: look.help },
  { ...colorPicker(look), hasColorPalette: true },
]

export const iconItems = ({ get, save, watch, help }: Look, color: string | null): MenuItemSpec[] => [
  { subheader: _('Icon'), help },
  {
    iconpicker: true,
    getValue: get,
    color: color ?? undefined,
    emptyIcon: true,
    extended: true,
    options: { watch },
    action: (_event, icon) => (icon || null) === (get() || null) || save(icon),
    noCloseAfterAction: true,
  },
]
