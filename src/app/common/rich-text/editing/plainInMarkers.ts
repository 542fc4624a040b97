import { Plugin } from 'prosemirror-state'

/** Inside a "{{marker}}", quotes, dashes and dots stay as typed. It must come before the rules that change them. */
export const plainInMarkers = new Plugin({
  props: {
    handleTextInput(view, from, to, text) {
      const { parent, parentOffset } = view.state.doc.resolve(from)
      if (!/^['".-]$/.test(text) || !/\{\{[^{}]*$/.test(parent.textBetween(0, parentOffset))) return false
      view.dispatch(view.state.tr.insertText(text, from, to))
      return true
    },
  },
})
