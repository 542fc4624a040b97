/*
 * Builds the tree of panels behind a menu from nested specs. Entries become items in tabs, and an
 * entry with a submenu creates its child panel at once, which reads its own content in the same
 * way. What a factory gives is read only on an update or when a search needs it. Each new reading
 * replaces the child panels along with the items.
 */
import { itemType, opensSubmenu, submenuOf, type MenuItem } from './items'
import type { MenuConfig, MenuItemSpec, MenuPanelOptions, MenuTabSpec } from './types'

type PanelConfig = MenuConfig<MenuItemSpec> | MenuConfig<MenuTabSpec>
type PanelOptions = MenuPanelOptions & { withTabs?: boolean }

export interface MenuTab {
  id: number
  spec: MenuTabSpec
  items: MenuItem[]
  /** The panels that open from the tab's items. */
  panels: MenuPanel[]
}

/**
 * One panel of a menu with those below it. Its level tells the way to it: "1" is the root, "1.2" the second
 * panel that opens from the root.
 */
export class MenuPanel {
  tabs: MenuTab[] = []
  readonly resetLevel?: string
  private readonly makeTabs?: () => MenuTabSpec[]

  constructor(
    readonly level: string,
    config: PanelConfig,
    readonly options: PanelOptions,
    private readonly params: () => unknown,
  ) {
    // Level "1.2.3" gives "1.2"; the root "1" has no dot, so its parent is an empty string.
    const parent = level.slice(0, level.lastIndexOf('.'))
    this.resetLevel = options.resetLevel === 'parent' ? parent : options.resetLevel

    const asTabs = (entries: MenuItemSpec[] | MenuTabSpec[]) =>
      options.withTabs ? (entries as MenuTabSpec[]) : [{ items: entries as MenuItemSpec[] }]
    const content = typeof config === 'function' ? config() : config
    if (typeof content === 'function') this.makeTabs = () => asTabs(content())
    else this.setTabs(asTabs(content))
  }

  get title(): string | undefined {
    const { title } = this.options
    return typeof title === 'function' ? title() : title
  }

  /** Reads again what a factory gives. */
  update(): void {
    if (this.makeTabs) this.setTabs(this.makeTabs())
  }

  updateTab(tab: MenuTab): void {
    if (typeof tab.spec.items === 'function') this.setItems(tab, tab.spec.items())
  }

  /** The panel with a level, or the nearest one on the way there. */
  find(level: string): MenuPanel {
    if (level === this.level) return this
    if (!this.tabs.length) this.update()
    // The added dot keeps the way to "1.12" from leading into "1.1".
    const next = this.tabs
      .flatMap(({ panels }) => panels)
      .find((panel) => level === panel.level || level.startsWith(`${panel.level}.`))
    return next?.find(level) ?? this
  }

  private setTabs(specs: MenuTabSpec[]): void {
    this.tabs = []
    for (const [id, spec] of specs.entries()) {
      const tab: MenuTab = { id, spec, items: [], panels: [] }
      this.tabs.push(tab)
      // Items given as a function stay an empty list until `updateTab` runs.
      if (typeof spec.items !== 'function') this.setItems(tab, spec.items)
    }
  }

  private setItems(tab: MenuTab, specs: MenuItemSpec[]): void {
    // Emptied first, so that the tab's own old numbers don't count: if the other tabs go up to
    // "1.12", this one starts at "1.13" on every reading.
    tab.panels = []
    const numbers = this.tabs
      .flatMap(({ panels }) => panels)
      .map(({ level }) => Number(level.split('.').at(-1)))
    let last = Math.max(0, ...numbers)

    const read = (entry: MenuItemSpec): MenuItem => {
      const spec = typeof entry === 'string' ? { label: entry } : entry
      const item: MenuItem = { spec, type: itemType(spec) }
      const submenu = submenuOf(spec, this.params)
      if (submenu) {
        item.submenu = `${this.level}.${++last}`
        item.opensSubmenu = opensSubmenu(spec)
        tab.panels.push(new MenuPanel(item.submenu, submenu.config, submenu.options, this.params))
      }
      // Submenus inside a group go through the same `read`, so they take the next numbers and
      // their panels belong to this tab.
      if (item.type === 'expandable-items') item.items = spec.items?.map(read)
      return item
    }
    tab.items = specs.map(read)
  }
}
