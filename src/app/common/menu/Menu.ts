import { inject, shallowRef, type InjectionKey } from 'vue'
import { services } from '@/app/registry'
import { MenuPanel } from './panels'
import type { MenuFetch, MenuPath, MenuSpec } from './types'

/** Told to the host of a menu, which may have to place it again. */
export type MenuEvent = 'panelInit' | 'panelUpdate' | 'panelSwitchEnd'

export interface MenuHost {
  config: MenuSpec['config']
  options?: MenuSpec['options']
  params: () => unknown
  close: () => void
  update: (event?: MenuEvent) => void
}

interface Shown {
  /** New for every display of a panel. */
  key: number
  panel: MenuPanel
  /** Which way the panels slide; absent when the panel simply stands there. */
  direction?: 'left' | 'right'
}

let displays = 0

/** What is not marked `offline: false` can be used without a connection. */
export const isOutOfReach = (spec: { offline?: boolean }): boolean =>
  spec.offline === false && services.connectivity.offline

/** A built menu, and where the user is in it. */
export class Menu {
  readonly transition: number
  readonly animatedHeight: boolean
  /** Rises when long lists have to draw the rows that they have left out so far. */
  readonly wantsAllRows = shallowRef(0)
  private readonly root: MenuPanel
  private readonly currentPath = shallowRef<MenuPath>([])
  private readonly current = shallowRef<Shown>()
  private readonly content = shallowRef(0)
  private readonly rows = shallowRef(0)
  private readonly fetched = new Set<string>()
  private resetLevel?: string

  constructor(
    readonly host: MenuHost,
    path?: MenuPath,
  ) {
    const { transition = 200, animatedHeight = false, ...options } = host.options ?? {}
    this.transition = transition
    this.animatedHeight = animatedHeight
    this.root = new MenuPanel('1', host.config, options, host.params)
    this.show(path)
  }

  get path(): MenuPath {
    return this.currentPath.value
  }

  get shown(): Shown {
    return this.current.value!
  }

  /** The tab selected in the panel shown. */
  get tab(): number {
    return this.path.at(-1)![1]
  }

  selectTab(id: number): void {
    const tab = this.shown.panel.tabs[id]
    if (!tab || isOutOfReach(tab.spec)) return
    this.currentPath.value = this.path.with(-1, [this.path.at(-1)![0], id])
  }

  forward(level: string): void {
    this.show(this.pathTo(level), 'right')
  }

  back(): void {
    if (this.path.length > 1) this.show(this.path.slice(0, -1), 'left')
  }

  /** Back to the reset level in force, or to the start. */
  reset(): void {
    this.show(this.resetLevel ? this.pathTo(this.resetLevel) : undefined, 'left')
  }

  /** To a position that the host asks for. */
  goTo(path: MenuPath = [[1, 0]]): void {
    const last = this.path.length - 1
    const isHere =
      path.length === this.path.length &&
      path.every(([number, tab], index) => {
        const [ownNumber, ownTab] = this.path[index]
        return number === ownNumber && (tab === ownTab || index === last)
      })
    if (isHere) this.selectTab(path[last][1])
    else this.show(path, path.length > this.path.length ? 'right' : 'left')
  }

  /** Lets a panel or tab load its data, once in the life of the menu. */
  fetch(key: string, fetchData?: MenuFetch): void {
    if (!fetchData || this.fetched.has(key)) return
    this.fetched.add(key)
    fetchData(() => this.content.value++)
  }

  /** Rises whenever data of a panel or tab have come. */
  get contentVersion(): number {
    return this.content.value
  }

  /** Has all rows ask their functions again, for what these read from plain records. */
  refreshRows = (): void => {
    this.rows.value++
  }

  /** Rows that read this are drawn again by `refreshRows`. */
  get rowsVersion(): number {
    return this.rows.value
  }

  private show(path: MenuPath = [[1, 0]], direction?: 'left' | 'right'): void {
    const panel = this.root.find(path.map(([number]) => number).join('.'))
    const { level, resetLevel } = panel
    if (resetLevel) this.resetLevel = resetLevel
    else if (this.resetLevel && !`${level}.`.startsWith(`${this.resetLevel}.`)) this.resetLevel = undefined
    this.currentPath.value = path.slice(0, level.split('.').length)
    this.current.value = { key: ++displays, panel, direction }
  }

  /** The path to a panel above or below the current one; panels on the way keep their tabs. */
  private pathTo(level: string): MenuPath {
    return level.split('.').map((number, index) => this.path[index] ?? [Number(number), 0])
  }
}

export const menuKey: InjectionKey<Menu> = Symbol('menu')
export const useMenu = (): Menu => inject(menuKey)!
