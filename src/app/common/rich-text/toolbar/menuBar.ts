/*
 * Draws groups of toolbar items with Vue in an element placed before the editor's own. Each update
 * of the editor puts its new state into `state`; drawing reads that ref, so the toolbar renders
 * again.
 */
import { Plugin } from 'prosemirror-state'
import { h, shallowRef } from 'vue'
import { mountApart } from '../../layers/mountApart'
import type { ToolbarItem } from '../types'

/** The toolbar above an editor. */
export const menuBar = (groups: ToolbarItem[][]): Plugin =>
  new Plugin({
    view(view) {
      // Shallow, because deep proxies around ProseMirror's nodes would break its comparisons by
      // identity.
      const state = shallowRef(view.state)
      const element = Object.assign(document.createElement('div'), { className: 'rich-text-toolbar' })
      // The text keeps the focus, and a phone its keyboard.
      element.addEventListener('mousedown', (event) => event.preventDefault())
      view.dom.before(element)

      const draw = (item: ToolbarItem) => item.render(view, state.value)
      const Toolbar = () => groups.map((items) => h('div', { role: 'group' }, items.map(draw)))
      return { update: () => (state.value = view.state), destroy: mountApart(element, Toolbar) }
    },
  })
