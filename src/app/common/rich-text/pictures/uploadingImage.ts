/*
 * Puts pictures into a ProseMirror document as `uploading_image` nodes and turns them into `image`
 * nodes once they have loaded. Both insert functions build their node with `nodeOf`. The node view
 * then shows the picture with a spinner and hands it to `loadWithRetries`, whose callback leads to
 * `showAsLoaded`. That looks the nodes up by `src` in the document of that moment, because
 * positions may have moved meanwhile. Other files become linked text and skip this path.
 */
import { TextSelection, type EditorState } from 'prosemirror-state'
import type { EditorView, NodeViewConstructor } from 'prosemirror-view'
import { shownAddress, type PictureAttrs } from '../markdown/schema'
import { loadWithRetries } from './loadWithRetries'

export interface Picture {
  url: string
  name?: string
  /** False for any other file, which is linked. */
  isImage?: boolean
}

/** It shows as uploading until it has loaded. */
const nodeOf = ({ url, name, isImage = true }: Picture, { schema }: EditorState) =>
  isImage
    ? schema.nodes.uploading_image.create({ src: url, alt: name ?? null, title: name ?? null })
    : schema.text(name || url, [schema.marks.link.create({ href: url })])

/** Puts a picture in the place of the selection. */
export function insertPicture(view: EditorView, picture: Picture): void {
  if (view.isDestroyed) return
  const node = nodeOf(picture, view.state)
  // A picture takes over the marks at the cursor. Linked text must not, as they would replace its
  // own link mark.
  view.dispatch(view.state.tr.replaceSelectionWith(node, picture.isImage !== false).scrollIntoView())
  view.focus()
}

/** Puts a picture that comes by itself behind the selection and its word. The selection stays: it may be typed over. */
export function addPicture({ state, dispatch }: EditorView, picture: Picture): void {
  const { from, to, empty, $to } = state.selection
  const { parent, parentOffset } = $to
  // An inline leaf counts as one space, so that lengths in `rest` equal document positions and a
  // word ends at a picture.
  const rest = parent.isTextblock ? parent.textBetween(parentOffset, parent.content.size, ' ', ' ') : ''
  const [word] = /^\S*/.exec(rest)!
  // With the cursor behind "he" in "hello world", `word` is "llo" and the place is `to + 3`. In
  // code it is behind the whole block.
  const place = parent.type.spec.code ? $to.after() : to + word.length
  const tr = state.tr.insert(place, nodeOf(picture, state))
  // Mapping would stretch a selection that ends at `place` over the new node. The old numbers
  // still hold, since nothing before them changed.
  if (!empty) tr.setSelection(TextSelection.between(tr.doc.resolve(from), tr.doc.resolve(to)))
  dispatch(tr)
}

function showAsLoaded(view: EditorView, src: string): void {
  const { doc, tr, schema } = view.state
  const { image, uploading_image } = schema.nodes
  doc.descendants(({ type, attrs }, position) => {
    // Both nodes have the same size, so positions from `doc` stay right while steps gather in
    // `tr`.
    if (type === uploading_image && attrs.src === src) tr.setNodeMarkup(position, image, attrs)
  })
  // Undo must not bring the spinner back.
  view.dispatch(tr.setMeta('addToHistory', false))
}

const span = (className: string) => Object.assign(document.createElement('span'), { className })

export const uploadingImageView: NodeViewConstructor = (node, view) => {
  const { src, alt, title } = node.attrs as PictureAttrs
  const image = Object.assign(new Image(), { alt: alt ?? '', title: title ?? '' })
  const dom = span('uploading-image')
  dom.append(image, span('spinner'))
  const destroy = loadWithRetries(image, shownAddress(src) ?? 'data:,', () => showAsLoaded(view, src))
  return { dom, destroy, ignoreMutation: () => true }
}
