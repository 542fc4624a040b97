import type { EditorState } from 'prosemirror-state'
import type { EditorView } from 'prosemirror-view'
import { h } from 'vue'
import type { DropConfig } from '../../drops'
import type { MenuSpec } from '../../menu'
import type { ToolbarItem } from '../types'
import ToolbarMenu from './ToolbarMenu.vue'

export interface MenuItemContext {
  /** Opens the menu when it turns true. */
  forceOpen: boolean
  close(): void
}

export interface RichTextMenuItemSpec {
  title: string
  icon: string
  /** Asked at each opening. */
  getMenu(view: EditorView, item: MenuItemContext): MenuSpec
  dropConfig?: DropConfig
  /** Once, in the setup of its component. */
  setup?(view: EditorView, item: MenuItemContext): void
  /** At every change of the editor. */
  update?(state: EditorState, view: EditorView, item: MenuItemContext): void
  onDropClosed?(view: EditorView, item: MenuItemContext): void
}

/** A button of the toolbar that opens a menu. */
export const RichTextMenuItem = (spec: RichTextMenuItemSpec): ToolbarItem => ({
  render: (view, state) => h(ToolbarMenu, { spec, view, state }),
})
