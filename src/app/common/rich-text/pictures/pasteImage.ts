import { Plugin, PluginKey, Selection, type EditorState } from 'prosemirror-state'
import { filesIn, pastedFiles } from '../../files/filesIn'

const key = new PluginKey<{ pastedImage?: File }>('pasteImage')

/** The picture, or other file, that was pasted or dropped with the latest transaction. */
export const getPastedImage = (state: EditorState): File | undefined => key.getState(state)?.pastedImage

/** Files have to be uploaded first, so they are caught on their way into the text. */
export const pasteImage = (): Plugin =>
  new Plugin({
    key,
    state: {
      init: () => ({}),
      apply: (tr) => ({ pastedImage: tr.getMeta(key) as File | undefined }),
    },
    props: {
      handleDOMEvents: {
        paste(view, event) {
          const [file] = pastedFiles(event.clipboardData)
          if (!file) return false
          event.preventDefault()
          event.stopPropagation()
          view.dispatch(view.state.tr.setMeta(key, file))
          return true
        },
        drop(view, event) {
          if (view.dragging || !event.dataTransfer?.types.includes('Files')) return false
          // The browser would open a folder in place of the application.
          event.preventDefault()
          const [file] = filesIn(event.dataTransfer)
          if (!file) return true
          event.stopPropagation()
          const { tr } = view.state
          const place = view.posAtCoords({ left: event.clientX, top: event.clientY })
          if (place) tr.setSelection(Selection.near(tr.doc.resolve(place.pos)))
          view.dispatch(tr.setMeta(key, file))
          return true
        },
      },
    },
  })
