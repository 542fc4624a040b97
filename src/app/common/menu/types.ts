import type { Component } from 'vue'
import type { Screen } from '@/app/screen'

/** A function in a spec. Specs written for their own `Params` may be handed to hosts that know nothing of them. */
type Callback<Args extends unknown[], Result = unknown> = { call(...args: Args): Result }['call']

/** Starts following something and answers how to stop; each call of `changed` has the panel read its spec again. */
export type MenuWatch = (changed: () => void, owner: Screen) => (() => void) | void

/** Loads what a panel or tab shows; `loaded` has it read its spec again. */
export type MenuFetch = (loaded: () => void) => unknown

/**
 * What a panel holds: a list; a function giving it, called once when the menu is built; or a function giving
 * a factory, which is called again at every update of the panel.
 */
export type MenuConfig<Entry> = Entry[] | (() => Entry[] | (() => Entry[]))

/**
 * The position in a menu: one pair of level number and tab for each panel from the root down. `[[1, 0]]` is
 * the root with its first tab, `[[1, 0], [4, 0]]` the fourth submenu of the root.
 */
export type MenuPath = [level: number, tab: number][]

export interface MenuPanelOptions {
  title?: string | (() => string)
  /** Called when the panel is first shown, once in the life of the menu. */
  fetchData?: MenuFetch
  dataPrefetched?: boolean
  /** Runs while the panel is shown. */
  watch?: MenuWatch
  /** Puts a settings button into the header. */
  settings?: () => unknown
  noCloseAfterSettings?: boolean
  classes?: string
  /** The panel to which `resetAfterAction` returns from here on; "parent" is the one above this panel. */
  resetLevel?: string
}

interface MenuWideOptions {
  /** Duration of a slide in milliseconds, 200 when absent. */
  transition?: number
  animatedHeight?: boolean
}

/** A whole menu: what `menuDropdown`, `DropMenu` and `PrettyMenu` show. */
export type MenuSpec<Params = unknown> = {
  /** Given to item callbacks as their last argument, read when they run. */
  params?: Params
  defaultPath?: MenuPath
} & (
  | {
      config: MenuConfig<MenuItemSpec<Params>>
      options?: MenuPanelOptions & MenuWideOptions & { withTabs?: false }
    }
  | {
      config: MenuConfig<MenuTabSpec<Params>>
      options: MenuPanelOptions & MenuWideOptions & { withTabs: true }
    }
)

interface Tab<Params> {
  title?: string
  showTitleOnlyWhenSelected?: boolean
  icon?: string
  /** A function is called again at every update of the panel. */
  items: MenuItemSpec<Params>[] | (() => MenuItemSpec<Params>[])
  /** Called when the tab is first selected, once in the life of the menu. */
  fetchData?: MenuFetch
  /** Runs while the tab is selected. */
  watch?: MenuWatch
  /** False: cannot be selected while disconnected. */
  offline?: boolean
  /** Keeps its own width when selected. */
  isInline?: boolean
  classes?: string
}

/** What every item may have, whatever its type. */
interface ItemBasics<Params> {
  label?: string
  /** When it gives false, the item is left out. */
  enabled?: Callback<[item: MenuItemSpec<Params>, params: Params], boolean | undefined>
  /** Greyed, and its action refused. Asked with the arguments of the action, without any for display. */
  disabled?: Callback<unknown[], boolean | undefined>
  /** Greyed; a checkbox ignores clicks. */
  isDisabled?: boolean
  /** False: cannot be used while disconnected. */
  offline?: boolean
  /** Takes part in the panel's filter, which is there as soon as two items do. */
  filterable?: boolean
  /** Replaces the comparison of the filter text with the label. */
  filterPredicate?: (text: string) => boolean
  classes?: string
  big?: boolean
  hoveredIn?: () => unknown
  hoveredOut?: () => unknown
}

/** What follows an action: one step back, the reset level, or nothing; otherwise the menu closes. */
interface AfterAction {
  backAfterAction?: boolean
  resetAfterAction?: boolean
  noCloseAfterAction?: boolean
}

/** An action with the arguments of its item type between the event and the item. */
type Action<Params, Args extends unknown[] = []> = Callback<
  [event: Event | undefined, ...args: Args, item: MenuItemSpec<Params>, params: Params]
>

interface Selectable {
  /** True marks the current choice, whose action is refused. */
  selected?: Callback<unknown[], boolean | undefined>
  /** The action runs for the current choice as well. */
  enableActionOnselected?: boolean
}

/** What opens with an item: the content of the next panel, as in the `config` of a `MenuSpec`. */
type Submenu<Params> = {
  /** Title of the next panel; the label when absent. */
  title?: string
  /** Names the opener for buttons: the key "colors" gives "openColorsSubmenu", no key "openSubmenu". */
  submenuKey?: string
} & (
  | { submenu?: MenuConfig<MenuItemSpec<Params>>; options?: MenuPanelOptions & { withTabs?: false } }
  | { submenu: MenuConfig<MenuTabSpec<Params>>; options: MenuPanelOptions & { withTabs: true } }
)

/** An extra button on the row of an item. */
export interface MenuItemButton<Params = unknown> {
  label?: string
  icon?: string
  /** Tint of the icon, or a dot when there is none. "transparent" draws a dashed outline. */
  color?: string
  small?: string
  classes?: string
  tooltip?: string
  selected?: () => boolean | undefined
  enabled?: () => boolean | undefined
  disabled?: () => boolean | undefined
  /** A function, or the name of what the item itself does: its action, or the opener of its submenu. */
  action: Action<Params> | 'action' | `open${string}Submenu`
  backAfterAction?: boolean
  noCloseAfterAction?: boolean
}

interface PlainItem<Params> extends ItemBasics<Params>, Selectable, AfterAction {
  type?: 'default'
  icon?: string
  /** Tint of the icon, or a dot when there is none. "transparent" draws a dashed outline. */
  color?: string
  bgColor?: string
  /** Address of a picture shown before the label. */
  img?: string
  small?: string
  /** Tooltip of a question mark. */
  help?: string
  /** Has the focus when the menu opens. False: never by itself, as a second press would take something away. */
  focusOnLoad?: boolean
  action?: Action<Params>
  buttons?: MenuItemButton<Params>[]
}

interface CheckboxItem<Params> extends ItemBasics<Params> {
  type?: 'checkbox'
  checkbox: true
  value?: boolean | (() => boolean | undefined)
  toggle: Callback<[checked: boolean, item: MenuItemSpec<Params>, params: Params]>
  small?: string
  help?: string
  closeAfterToggle?: boolean
}

interface FieldItem<Params, Value> extends ItemBasics<Params> {
  type?: 'input'
  defaultValue?: Value | null
  placeholder?: string
  icon?: string
  /** Submits a value that equals `defaultValue` as well. */
  allowUnchagedDefaultValue?: boolean
  allowEmptyValue?: boolean
  resetOnSubmit?: boolean
  submitOnBlur?: boolean
  /** Names the value. One that was refused after its menu had closed is there again under that name. */
  keptAs?: string
  onChange?: (value: Value) => unknown
  /** Shows a button that clears the field and then calls this. */
  reset?: () => unknown
  focusOnLoad?: boolean
  selectOnLoad?: boolean
  /** What is typed filters the panel. */
  useAsFilter?: boolean
  buttons?: MenuItemButton<Params>[]
}

/** A field of one line. */
interface InputItem<Params> extends FieldItem<Params, string> {
  input: true
  inputType?: 'text' | 'email' | 'url' | 'tel' | 'password' | 'search'
  submit?: Callback<[value: string, item: MenuItemSpec<Params>, params: Params]>
  closeAfterSubmit?: boolean
  /** Follows as it does an action, once `submit` has succeeded with anything but false. */
  afterSubmit?: AfterAction
}

/** A field for a number, which is null while the field is empty. */
interface NumberItem<Params> extends FieldItem<Params, number | null> {
  input: true
  inputType: 'number'
  submit?: Callback<[value: number | null, item: MenuItemSpec<Params>, params: Params]>
  closeAfterSubmit?: boolean
}

/** A text area that grows with its text. Shift and Enter submit it; with `input`, Enter alone does. */
interface ContentItem<Params> extends FieldItem<Params, string> {
  content: true
  input?: true
  submit?: (value: string) => unknown
}

interface ColorpickerItem<Params> extends ItemBasics<Params>, AfterAction {
  type?: 'colorpicker'
  colorpicker: true
  getValue: () => string | null | undefined
  colors?: (string | null)[]
  noColorColor?: string
  action: Action<Params, [color: string | null]>
  watcher?: MenuWatch
  /** Adds the full colour picker as a submenu. */
  hasColorPalette?: boolean
  submenuLabel?: string
  submenuIcon?: string
}

interface IconpickerItem<Params> extends ItemBasics<Params>, AfterAction {
  type?: 'iconpicker'
  iconpicker: true
  getValue: () => string | null | undefined
  icons?: (string | null)[]
  maxIcons?: number
  completeSet?: boolean
  /** Offers the choice of no icon. */
  emptyIcon?: boolean
  /** Background of the selected icon. */
  color?: string
  /** Adds the complete set as a submenu. */
  extended?: boolean
  action: Action<Params, [icon: string | null]>
}

interface DatepickerItem<Params> extends ItemBasics<Params> {
  type?: 'datepicker'
  datepicker: true
  defaultValue?: Date | null
  select: (date: Date | null) => unknown
  /** Follows as it does a typed value. */
  afterSubmit?: AfterAction
}

interface SelectboxItem<Params> extends ItemBasics<Params> {
  type?: 'selectbox'
  selectbox: true
  /** Records; `optGroup` is the heading that a record stands under. */
  selectOptions: object[]
  /** The field of the records that is shown. */
  optionsLabelProperty: string
  defaultValue?: object | null
  select: Callback<[choice: object]>
}

export interface MenuImage {
  url: string
  caption?: string
}

interface ImagepickerItem<Params> extends ItemBasics<Params>, AfterAction {
  type?: 'imagepicker'
  imagepicker: true
  images: MenuImage[]
  numberByRow?: number
  action: Action<Params, [image: MenuImage]>
}

/** A picked file, or one that is stored already and known by its address. */
export type MenuFile = File | { url: string; name?: string }

interface FilepickerItem<Params> extends ItemBasics<Params>, AfterAction {
  type?: 'filepicker'
  filepicker: true
  action: Action<Params, [file: File | null]>
  initialFile?: MenuFile | null | (() => MenuFile | null | undefined)
  /** Percentage of an upload under way. */
  getProgress?: () => number | null | undefined
  getIsLoading?: () => boolean | undefined
  readOnly?: boolean
}

interface ComponentItem<Params> extends ItemBasics<Params>, AfterAction {
  type?: 'component'
  /** Takes `MenuHostedProps`. */
  component: Component
  /** Given to the component; the menu's own when absent. */
  params?: unknown
  onUpdate?: Callback<[data: unknown]>
}

interface SubheaderItem<Params> extends ItemBasics<Params> {
  type?: 'subheader'
  subheader: string
  /** At the other end of the line. */
  small?: string
  help?: string
}

interface DescItem<Params> extends ItemBasics<Params> {
  type?: 'desc'
  desc: string
}

/** A group that unfolds in place. */
interface ExpandableItem<Params> extends ItemBasics<Params> {
  type: 'expandable-items'
  items: MenuItemSpec<Params>[]
  selected?: () => boolean | undefined
}

type AnyItem<Params> =
  | (PlainItem<Params> & Submenu<Params>)
  | CheckboxItem<Params>
  | (InputItem<Params> & Submenu<Params>)
  | (NumberItem<Params> & Submenu<Params>)
  | ContentItem<Params>
  | (ColorpickerItem<Params> & Submenu<Params>)
  | (IconpickerItem<Params> & Submenu<Params>)
  | DatepickerItem<Params>
  | SelectboxItem<Params>
  | ImagepickerItem<Params>
  | FilepickerItem<Params>
  | (ComponentItem<Params> & Submenu<Params>)
  | SubheaderItem<Params>
  | DescItem<Params>
  | ExpandableItem<Params>

type KeyOf<Union> = Union extends unknown ? keyof Union : never
type Keys = KeyOf<AnyItem<unknown> | Tab<unknown>>
type Without<Key extends PropertyKey> = { [K in Key]?: undefined }

/** Every alternative with the fields of the others forbidden, so that a wrong field fails and callbacks are typed. */
type Strict<Union> = Union extends unknown ? Union & Without<Exclude<Keys, keyof Union>> : never

/** One entry of a menu. Its type follows from its fields; "--" is a separator, as is the label "--". */
export type MenuItemSpec<Params = unknown> =
  Strict<AnyItem<Params>> | ('--' & Without<Exclude<Keys, keyof string>>)

export type MenuTabSpec<Params = unknown> = Strict<Tab<Params>>

/** What a component hosted by an item of type "component" is given. */
export interface MenuHostedProps<HostedParams = unknown> {
  params: HostedParams
  /** Opens the submenu of the item, if it has one. */
  openSubmenu?: (event?: Event) => void
}

/** What such a component sends. */
export interface MenuHostedEmits {
  /** Asks to leave: by the item's own rule, or for the whole menu when forced. */
  close: [force?: boolean]
  /** Its size or its data changed; the first one says that it is ready. */
  update: [data?: unknown]
}
