import type { Command, EditorState } from 'prosemirror-state'
import type { EditorView } from 'prosemirror-view'
import { h, type VNode, type VNodeChild } from 'vue'
import type { Drop } from '../../drops'
import type { ToolbarItem } from '../types'
import type { ItemStates } from './MenuItem'
import ToolbarDrop from './ToolbarDrop.vue'

export interface MenuDropItemSpec extends ItemStates {
  /** The face; else it is the icon, else the label. */
  render?: (view: EditorView) => VNodeChild
  icon?: string
  label?: string
  caret?: boolean
  title?: string | ((state: EditorState) => string)
  class?: string
  css?: string
  /** The event that opens the drop, when it isn't a click. */
  execEvent?: string
  /** Tried first. When it accepts, nothing opens. */
  run?: Command
  content: (view: EditorView) => VNodeChild
  afterOpened?: (view: EditorView, drop: Drop) => void
}

/** A button of the toolbar with a drop, during which the editor keeps the focus. */
export function MenuDropItem(spec: MenuDropItemSpec): ToolbarItem {
  if (!spec.render && !spec.icon && !spec.label) {
    throw new Error('MenuDropItem without render, icon, or label property')
  }
  return {
    render: (view, state) =>
      spec.select?.(state) === false ? undefined : h(ToolbarDrop, { spec, view, state }),
  }
}

/** One row for each of the items that show. */
export const renderDropdownItems = (items: ToolbarItem[], view: EditorView): VNode[] =>
  items.flatMap((item) => item.render(view, view.state) ?? [])
