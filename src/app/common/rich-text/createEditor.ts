/*
 * Builds a ProseMirror editor in a given element and ties its life to a screen. The schema comes
 * first, since the reader, the plug-ins and the toolbar are all made from it. Markdown is parsed
 * into the starting document, and the view carries its reader and writer along for those who need
 * the text again. Changes pass through `dispatchTransaction`, which updates the view and then
 * tells the caller.
 */
import type { Node, Schema } from 'prosemirror-model'
import { EditorState, Plugin, Selection, type Transaction } from 'prosemirror-state'
import { EditorView } from 'prosemirror-view'
import { watch } from 'vue'
import type { Screen } from '@/app/screen'
import { keepPastedLines } from './editing/keepPastedLines'
import { keymapOf } from './editing/keymaps'
import { hasMentions } from './hasMentions'
import { plainInMarkers } from './editing/plainInMarkers'
import { keepingMarkers } from './markdown/keepingMarkers'
import { schemaData } from './markdown/schema'
import { mentionCandidates } from './mentions/mentionCandidates'
import { RichTextUploadImageToolbarItem } from './pictures/RichTextUploadImageToolbarItem'
import { uploadingImageView } from './pictures/uploadingImage'
import { closePrompt } from './prompts/openPrompt'
import { RichTextKit } from './RichTextKit'
import type { EditorData, EditorHotkey, EditorType, RichTextView } from './types'
import 'prosemirror-view/style/prosemirror.css'
import 'prosemirror-gapcursor/style/gapcursor.css'
import '../text/markdownText.css'
import './richText.css'

export interface EditorSetup {
  /** The editor ends with it. */
  screen: Screen
  type?: EditorType
  /**
   * Null or left out, it gives an empty document.
   */
  text?: string | null
  data?: EditorData
  hotkeys?: EditorHotkey[]
  /** Names the text for those who cannot see it. */
  label?: string
  /**
   * Hears of every transaction, those that only move the cursor included. The view already has the
   * new state by then.
   */
  onTransaction?: (transaction: Transaction, view: RichTextView) => void
}

/** With an empty history, and the cursor where the text goes on. */
export const startingState = (doc: Node, plugins: readonly Plugin[]): EditorState =>
  EditorState.create({
    doc,
    plugins,
    selection: Selection.findFrom(doc.resolve(doc.content.size), -1, true) ?? undefined,
  })

function toolbar(screen: Screen, data: EditorData, schema: Schema): Plugin {
  const { baseMenu, wrapBlockQuote, toggleLink, listMenu } = RichTextKit.buildMenuItems(schema)
  // The upload button comes first, then those of the host in their given order.
  const makers: EditorData['toolbarItems'] = [RichTextUploadImageToolbarItem, ...(data.toolbarItems ?? [])]
  const added = makers.map((make) => make(screen, data, schema))
  return RichTextKit.menuBar([baseMenu, [wrapBlockQuote, toggleLink, ...added], listMenu])
}

/**
 * Keeps the candidates on the schema up to date until the screen ends. `immediate` fills them in
 * during this call, thus before `createEditor` parses the text.
 */
function followMembers(screen: Screen, data: EditorData, schema: Schema): void {
  const read = () => mentionCandidates(data)
  screen.whenEnded(watch(read, (mentions) => (schemaData(schema).mentions = mentions), { immediate: true }))
}

/** The editor would keep Escape from the dialog or drop that it is in. */
const passEscape = new Plugin({
  props: { handleDOMEvents: { keydown: (_view, { key }) => key === 'Escape' } },
})

export function createEditor(element: HTMLElement, setup: EditorSetup): RichTextView {
  const { screen, type, text, data = {}, hotkeys = [], label } = setup
  const schema = RichTextKit.getSchema(type)
  if (hasMentions(type)) followMembers(screen, data, schema)
  const markdown = {
    reader: RichTextKit.getMarkdownParser(schema, type),
    writer: RichTextKit.getMarkdownSerializer(),
  }
  // Reader and writer are exchanged as a pair, and the same pair goes onto the view, so that a
  // text is written by the counterpart of what read it.
  const { reader, writer } = data.hasMarkers ? keepingMarkers(markdown) : markdown
  // `menuBar` is off because `toolbar` adds one below that has the host's buttons, too.
  const options = { schema, class: 'markdown-text', menuBar: false, customKeymap: keymapOf(hotkeys) }
  const plugins = [
    ...RichTextKit.getPlugins(options, type),
    passEscape,
    keepPastedLines,
    toolbar(screen, data, schema),
  ]
  // Goes in front of all others, so that it is asked before the shortcuts and keys.
  if (data.hasMarkers) plugins.unshift(plainInMarkers)

  element.classList.add('rich-text')
  const view: RichTextView = Object.assign(
    new EditorView(element, {
      state: startingState(reader.parse(text ?? ''), plugins),
      attributes: { role: 'textbox', 'aria-multiline': 'true', ...(label && { 'aria-label': label }) },
      nodeViews: { uploading_image: uploadingImageView },
      scrollMargin: 12,
      // `view` is not assigned until the constructor has returned, so nothing may dispatch while
      // the view is being built.
      dispatchTransaction(transaction) {
        view.updateState(view.state.apply(transaction))
        setup.onTransaction?.(transaction, view)
      },
    }),
    { reader, writer },
  )
  // The prompt is closed first, while its view still exists.
  screen.whenEnded(() => {
    closePrompt(view)
    view.destroy()
  })
  return view
}
