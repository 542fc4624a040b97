/*
 * Makes a toolbar button out of a command and a few questions about the editor's state. Each
 * `render` asks them anew to decide whether the button is hidden, disabled or pressed. The spec is
 * returned with the item, so that a menu can read its label and `active`.
 */
import type { Command, EditorState } from 'prosemirror-state'
import { h } from 'vue'
import { Icon } from '../../icons'
import type { ToolbarItem } from '../types'

export interface ItemStates {
  /** False hides the item. */
  select?: (state: EditorState) => boolean
  enable?: (state: EditorState) => boolean
  active?: (state: EditorState) => boolean
}

export interface MenuItemSpec extends ItemStates {
  /** The face: an icon, else the label. */
  icon?: string
  label?: string
  title?: string
  run: Command
}

/** A button that runs a command. */
export const MenuItem = (spec: MenuItemSpec): ToolbarItem & { spec: MenuItemSpec } => ({
  spec,
  render(view, state) {
    // Only an explicit false hides the button; an item without `select` shows.
    if (spec.select?.(state) === false) return
    return h(
      'button',
      {
        type: 'button',
        class: spec.icon && 'icon-button',
        title: spec.title,
        'aria-label': spec.title,
        'aria-pressed': spec.active?.(state),
        disabled: spec.enable?.(state) === false,
        onClick() {
          // Focused before the command runs, so that a prompt opened by it can take the focus and
          // later give it back.
          view.focus()
          spec.run(view.state, view.dispatch, view)
        },
      },
      spec.icon ? h(Icon, { name: spec.icon }) : spec.label,
    )
  },
})
