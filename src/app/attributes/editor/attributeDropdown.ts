import type { Component } from 'vue'
import type { Drop, DropConfig } from '@/app/common/drops'
import { Injectable } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Attribute } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    attributeDropdown: AttributeDropdown
  }
}

interface EditorInDrop {
  /** Sends `FieldEditorEmits`. The drop stays hidden until it has sent `init`. */
  content: Component
  props?: { attribute?: Attribute; [name: string]: unknown }
  dropConfig?: DropConfig
  onDone?: () => void
  onUpdate?: () => void
  onInit?: () => void
}

const looksLikeMenu = (field?: Attribute): boolean => ['__state__', 'group_type'].includes(field?.type ?? '')

/** Holds the editor of a field in a drop. */
export class AttributeDropdown extends Injectable('dropdown') {
  private readonly drops = new WeakMap<HTMLElement, Drop>()

  /** A click on the target of an open editor closes it, and opens no second one. */
  open(target: HTMLElement, screen: Screen, editor: EditorInDrop): Drop {
    const earlier = this.drops.get(target)
    if (earlier?.isOpened()) {
      earlier.close()
      return earlier
    }
    earlier?.destroy()

    const { content, props, dropConfig, onDone, onUpdate, onInit } = editor
    const classes = looksLikeMenu(props?.attribute) ? 'drop-theme-menu' : (dropConfig?.classes ?? '')
    const drop = this.dropdown.open(target, screen, {
      _autoOpen: false,
      // Values begin at the left of targets that may be wide.
      attachOptions: { attachment: 'top left', targetAttachment: 'bottom left' },
      ...dropConfig,
      classes: `${classes} drop-theme-arrow attribute-editor-dropdown`.trim(),
      content,
      contentProps: {
        ...props,
        onDone() {
          onDone?.()
          drop.close()
        },
        onUpdate: () => {
          onUpdate?.()
          drop.passFocusOn()
          this.dropdown.updateOnNextFrame(drop)
        },
        onInit: () => {
          onInit?.()
          setTimeout(() => this.dropdown.updateOnNextFrame(drop, true))
        },
      },
    })
    this.drops.set(target, drop)
    target.ariaBusy = 'true'
    drop.on('open', () => {
      target.ariaBusy = null
      if (target.matches('[aria-haspopup]')) target.ariaExpanded = 'true'
    })
    drop.on('close', () => (target.ariaExpanded &&= 'false'))
    drop.render()
    return drop
  }
}
