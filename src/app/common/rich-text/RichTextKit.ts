/*
 * Gathers the schema, plug-ins, Markdown reader and writer, and menus from which an editor is put
 * together. A caller gets a schema first and passes it to the functions that build on it, so that
 * their nodes and marks belong together. `getPlugins` then decides by the order of its list which
 * part hears a key first.
 */
import { baseKeymap } from 'prosemirror-commands'
import { dropCursor } from 'prosemirror-dropcursor'
import { gapCursor } from 'prosemirror-gapcursor'
import { history } from 'prosemirror-history'
import { keymap } from 'prosemirror-keymap'
import type { Schema } from 'prosemirror-model'
import { Plugin } from 'prosemirror-state'
import { markdownShortcuts } from './editing/inputRules'
import { afterBaseKeys, listKeymap, standardKeymap, type KeyChanges, type Keymap } from './editing/keymaps'
import { hasMentions } from './hasMentions'
import { getMarkdownParser } from './markdown/reader'
import { getSchema } from './markdown/schema'
import { markdownSerializer } from './markdown/writer'
import { mentionAutocompletePlugins } from './mentions/mentionAutocomplete'
import { getPastedImage, pasteImage } from './pictures/pasteImage'
import { buildMenuItems } from './toolbar/buildMenuItems'
import { menuBar } from './toolbar/menuBar'
import type { EditorType } from './types'

interface PluginOptions {
  schema: Schema
  /** Heard before the standard keys. */
  customKeymap?: Keymap
  /**
   * Reaches the standard keys only; those of lists and `customKeymap` stay as they are.
   */
  mapKeys?: KeyChanges
  /** These three are there unless they are false. */
  pasteImage?: boolean
  history?: boolean
  /**
   * A caller that builds a bar of its own passes false, or there would be two.
   */
  menuBar?: boolean
  /** Of the editing element. */
  class?: string
}

/** The first plug-in that accepts a key has it. */
function getPlugins({ schema, ...options }: PluginOptions, type?: EditorType): Plugin[] {
  // Keys of lists come before a host's own, and the base keys last, as a fallback. An entry may be
  // one plug-in, an array or a falsy value; `flatMap` at the end flattens the arrays and drops
  // what is falsy.
  return [
    hasMentions(type) && mentionAutocompletePlugins(),
    markdownShortcuts(schema),
    dropCursor({ color: 'var(--accent)', width: 2 }),
    gapCursor(),
    keymap(listKeymap(schema)),
    options.customKeymap && keymap(afterBaseKeys(options.customKeymap)),
    keymap(standardKeymap(schema, options.mapKeys)),
    keymap(baseKeymap),
    options.pasteImage !== false && pasteImage(),
    options.history !== false && history(),
    options.menuBar !== false && menuBar(buildMenuItems(schema).fullMenu),
    options.class && new Plugin({ props: { attributes: { class: options.class } } }),
  ].flatMap((plugins) => plugins || [])
}

/** What editors are made of. */
export const RichTextKit = {
  getSchema,
  getPlugins,
  getMarkdownParser,
  // One writer serves every schema, so it takes no argument.
  getMarkdownSerializer: () => markdownSerializer,
  buildMenuItems,
  getPastedImage,
  menuBar,
}
