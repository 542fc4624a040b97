import type { Component } from 'vue'
import type { Screen } from '@/app/screen'
import { Drop } from './drop'
import type { DropConfig } from './dropConfig'
import type { AttachOptions } from './placement'

declare module '@/app/registry' {
  interface Services {
    dropdown: Dropdown
  }
}

const defaults: DropConfig = {
  classes: 'drop-theme-arrow',
  position: 'bottom left',
  openOn: 'click',
  _destroyOnClose: true,
  _autoOpen: true,
  _withBackground: true,
  _closeOnBackgroundClick: true,
}

const defaultAttachOptions: AttachOptions = {
  attachment: 'top center',
  targetAttachment: 'bottom center',
  constraints: [
    { to: 'scrollParent', pin: 'top, bottom', attachment: 'together none' },
    { to: 'window', attachment: 'together', pin: true },
  ],
  resizable: true,
}

/** Shows components in drops: the one way to hang something on an element of the page. */
export class Dropdown {
  /** Makes a closed drop, kept until its screen ends, with nothing but what the configuration asks for. */
  create(target: HTMLElement, screen: Screen | undefined, config: DropConfig): Drop {
    const { position, openOn } = defaults
    const drop = new Drop(target, screen, { position, openOn, ...config })
    if (drop.options.openOn === 'always') drop.open()
    return drop
  }

  /** Opens a drop. By default it hangs below its target and is gone once it closes. */
  open(target: HTMLElement, screen: Screen, config: DropConfig): Drop {
    const attachOptions = { ...defaultAttachOptions, ...config.attachOptions }
    const drop = new Drop(target, screen, { ...defaults, ...config, attachOptions })
    if (drop.options._autoOpen) drop.open()
    return drop
  }

  /** Shows something else in the drop from now on. */
  refreshContent(drop: Drop, content: Component, props?: object): void {
    Object.assign(drop.shown, { content, props })
    this.updateOnNextFrame(drop)
  }

  /** Places the drop again. A closed one stays closed, unless `forceOpen` is set. */
  update(drop?: Drop, forceOpen = false): void {
    if (!drop?.element) return
    drop.options._preUpdate?.(drop)
    if (forceOpen && !drop.isOpened()) drop.open()
    else drop.position()
    drop.options._postUpdate?.(drop)
  }

  updateOnNextFrame(drop?: Drop, forceOpen = false): number {
    return requestAnimationFrame(() => this.update(drop, forceOpen))
  }

  toggle(drop: Drop | undefined, target: HTMLElement, screen: Screen, config: DropConfig): Drop {
    if (!drop?.element) return this.open(target, screen, config)
    if (drop.isOpened()) drop.close()
    else this.updateOnNextFrame(drop, true)
    return drop
  }

  close(drop?: Drop): void {
    drop?.close()
  }

  isOpened(drop?: Drop): boolean {
    return Boolean(drop?.isOpened())
  }
}
