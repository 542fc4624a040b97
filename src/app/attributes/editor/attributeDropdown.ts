import type { Component } from 'vue'
import type { Drop, DropConfig } from '@/app/common/drops'
import { press } from '@/app/common/layers/typeAhead'
import { isTabLeaving } from '@/app/common/layers/focus'
import { whenNobodyTypes } from '@/app/common/layers/typing'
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

/** The target of an editor may go on to the next one. `detail` is the step: 1, or -1 with the shift key. */
export type TabEvent = CustomEvent<1 | -1>

/** They have no need of Tab. In other editors it leads from control to control. */
const tabFree = '.inline-text, .pretty-menu *, .attribute-type-date-editor:not(.has-time) *'

function passTab(event: KeyboardEvent, { target, element }: Drop): boolean {
  if (event.key !== 'Tab' || event.defaultPrevented || !element) return false
  const from = event.target as Element
  if (!from.matches(tabFree) && !isTabLeaving(element, event)) return false
  const detail = event.shiftKey ? -1 : 1
  const leaving = new CustomEvent('tab', { detail, bubbles: true, cancelable: true })
  // Beside a target that has gone there is no next one.
  const isTaken = !target.isConnected || !target.dispatchEvent(leaving)
  // What is typed or looked up there is meant.
  if (isTaken && from.matches('.inline-text, .pretty-menu *:not([data-careful])')) press('Enter')
  return isTaken
}

const looksLikeMenu = (field?: Attribute): boolean => ['__state__', 'group_type'].includes(field?.type ?? '')

function markOpen(target: HTMLElement): void {
  if (target.matches('[aria-haspopup]')) target.ariaExpanded = 'true'
}

/** Holds the editor of a field in a drop. */
export class AttributeDropdown extends Injectable('dropdown') {
  private readonly drops = new WeakMap<HTMLElement, Drop>()

  /** A click on the target of an open editor closes it, and opens no second one. One that is on its way comes. */
  open(target: HTMLElement, screen: Screen, editor: EditorInDrop): Drop {
    const earlier = this.drops.get(target)
    if (earlier?.isOpened()) {
      earlier.close()
      return earlier
    }
    if (earlier?.isComing) return earlier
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
          this.dropdown.updateOnNextFrame(drop)
        },
        onKeydown(event: KeyboardEvent) {
          if (!passTab(event, drop)) return
          event.preventDefault()
          drop.close()
        },
        onInit: () => {
          onInit?.()
          setTimeout(() => this.dropdown.updateOnNextFrame(drop, true))
        },
      },
    })
    this.drops.set(target, drop)
    drop.on('open', () => markOpen(target))
    drop.on('close', () => (drop.target.ariaExpanded &&= 'false'))
    drop.render()
    return drop
  }

  /**
   * A colleague takes away what is being edited. The editor goes along to its new place; if there is none in sight, it
   * stays for as long as somebody types, and then tells what was not saved.
   */
  follow(target: HTMLElement, moved?: HTMLElement): void {
    const drop = this.drops.get(target)
    if (!drop?.isOpened()) return drop?.destroy()
    if (!moved)
      return whenNobodyTypes(() => {
        drop.element?.classList.add('is-lost')
        drop.close()
      })
    drop.moveTo(moved)
    this.drops.set(moved, drop)
    markOpen(moved)
  }
}
