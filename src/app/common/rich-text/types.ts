import type { Node, Schema } from 'prosemirror-model'
import type { EditorState } from 'prosemirror-state'
import type { EditorView } from 'prosemirror-view'
import type { VNode } from 'vue'
import type { Screen } from '@/app/screen'
import type { Id } from '@/services/records'
import type { Hotkey } from '../hotkeys/hotkeys'

/** Members can be mentioned in comments and contents. */
export type EditorType = 'comment' | 'content' | 'default'

/** What a text belongs to. */
export interface EditorData {
  /** Whose members can be mentioned. */
  project_id?: number
  /** Whose pictures can be inserted, and where uploads go. */
  card_id?: Id
  attribute_id?: Id
  comment_id?: Id
  /** The text is a template: its "{{markers}}" are no Markdown. */
  hasMarkers?: boolean
  toolbarItems?: ((screen: Screen, data: EditorData, schema: Schema) => ToolbarItem)[]
}

export interface EditorMention {
  /** Written after the at sign. Those of roles begin with one of their own. */
  username: string
  display_name: string
  avatar?: string
}

/** Keys of an editor. A callback that answers false leaves them their usual meaning. */
export interface EditorHotkey extends Omit<Hotkey, 'callback'> {
  callback(): unknown
}

/** Drawn again at every change of the editor. */
export interface ToolbarItem {
  render(view: EditorView, state: EditorState): VNode | undefined
}

export interface RichTextView extends EditorView {
  reader: { parse(text: string): Node }
  writer: { serialize(doc: Node): string }
}
