import { Injectable } from '@/app/registry'
import type { Screen } from '@/app/screen'
import { PrettyMenu, type MenuSpec } from '../menu'
import type { Drop } from './drop'
import type { DropConfig } from './dropConfig'

declare module '@/app/registry' {
  interface Services {
    menuDropdown: MenuDropdown
  }
}

const quietTime = 100
/** When the code of menus takes longer than this to arrive, or fails to, the drop opens and says so. */
const patience = 500

const propsOf = ({ config, options, params, defaultPath }: MenuSpec) => ({
  config,
  options,
  actionParams: params,
  defaultPath,
})

/** Where the pointer is inside the element that hears the event, for `openContextMenu`. */
export function pointerOffset({ currentTarget, clientX, clientY }: MouseEvent): string {
  const { left, top } = (currentTarget as Element).getBoundingClientRect()
  return `${clientY - top}px ${clientX - left}px`
}

/** Shows menus in drops. */
export class MenuDropdown extends Injectable('dropdown') {
  /** The menu appears as soon as it has something to show. */
  open(target: HTMLElement, menu: MenuSpec, screen: Screen, config: DropConfig = {}): Drop {
    let hasOpened = false
    const update = () => this.dropdown.update(drop, !hasOpened)
    let wait = setTimeout(update, patience)
    const onUpdate = () => {
      clearTimeout(wait)
      wait = setTimeout(update, quietTime)
    }
    const drop = this.dropdown.open(target, screen, {
      classes: 'drop-theme-menu drop-theme-arrow',
      _autoOpen: false,
      ...config,
      content: PrettyMenu,
      // The arrow keys work from the start.
      contentProps: { ...propsOf(menu), onUpdate, tabindex: -1, autofocus: true },
      attachOptions: {
        constraints: [{ to: 'window', pin: true, attachment: 'together none' }],
        ...config.attachOptions,
      },
    })
    drop.on('open', () => (hasOpened = true))
    drop.on('close', () => clearTimeout(wait))
    drop.on('hoverout', () => {
      if (hasOpened) return
      clearTimeout(wait)
      if (drop.options._destroyOnClose) drop.destroy()
    })
    drop.render()
    return drop
  }

  /** Answers the drop to keep as the handle: none after a close. */
  toggle(
    drop: Drop | undefined,
    target: HTMLElement,
    menu: MenuSpec | undefined,
    screen: Screen,
    config?: DropConfig,
  ): Drop | undefined {
    if (!drop?.element) return menu && this.open(target, menu, screen, config)
    if (drop.isOpened()) drop.close()
    else this.dropdown.updateOnNextFrame(drop, true)
  }

  close(drop?: Drop): void {
    this.dropdown.close(drop)
  }

  isOpened(drop?: Drop): boolean {
    return this.dropdown.isOpened(drop)
  }

  /** The drop shows another menu from now on; without one it closes. */
  refreshMenu(drop: Drop | undefined, menu: MenuSpec | undefined): void {
    if (!drop?.element) return
    if (menu) drop.shown.props = { ...drop.shown.props, ...propsOf(menu) }
    else drop.close()
  }

  /** Opens a menu with its corner at the pointer: `targetOffset` of the `attachOptions` is `pointerOffset(event)`. */
  openContextMenu(target: HTMLElement, menu: MenuSpec, screen: Screen, config: DropConfig = {}): Drop {
    const still = { ...menu, options: { ...menu.options, animatedHeight: false } } as MenuSpec
    return this.open(target, still, screen, {
      classes: 'drop-theme-contextmenu',
      _fixDropAfterMenuInit: true,
      ...config,
      attachOptions: {
        attachment: 'top left',
        targetAttachment: 'top left',
        targetOffset: '0 0',
        constraints: [{ to: 'window', attachment: 'element', pin: true }],
        ...config.attachOptions,
      },
    })
  }
}
