// Nothing here may bring the editor's code with it.
export { RichTextMenuItem, type RichTextMenuItemSpec } from './toolbar/RichTextMenuItem'
export type { EditorData, EditorHotkey, EditorMention, EditorType, ToolbarItem } from './types'
