/*
 * Builds tables from key names to ProseMirror commands: list indentation, the standard formatting
 * keys and the application's own hotkeys. A command that answers false leaves the key to whoever
 * is asked next, so both the order inside a chain and the order in which the tables are registered
 * decide who gets a key. Name clashes within one table are settled by the entry written last.
 */
import {
  baseKeymap,
  chainCommands,
  exitCode,
  joinDown,
  joinUp,
  lift,
  setBlockType,
  toggleMark,
  wrapIn,
} from 'prosemirror-commands'
import { redo, undo } from 'prosemirror-history'
import { undoInputRule } from 'prosemirror-inputrules'
import type { NodeType, Schema } from 'prosemirror-model'
import { liftListItem, sinkListItem, splitListItem, wrapInList } from 'prosemirror-schema-list'
import type { Command } from 'prosemirror-state'
import type { EditorHotkey } from '../types'

export type Keymap = Record<string, Command>

/** By the name of a key: false drops what it does, and the name of another key moves it there. */
export type KeyChanges = Record<string, string | false>

/**
 * Always answers true, so nothing chained after it would run. Without a dispatch it changes
 * nothing and only reports that it could.
 */
const insert =
  (type: NodeType): Command =>
  (state, dispatch) => {
    dispatch?.(state.tr.replaceSelectionWith(type.create()).scrollIntoView())
    return true
  }

/** Tab moves an item to another depth of its lists. Where there is none, whoever comes next has the key. */
export function listKeymap({ nodes }: Schema): Keymap {
  const lift = liftListItem(nodes.list_item)
  return {
    Tab: sinkListItem(nodes.list_item),
    'Shift-Tab': (state, ...rest) => {
      // Counted up from a paragraph, -1 is its item, -2 the list and -3 what holds that list. In a
      // nested item (doc, list, item, list, item, paragraph: depth 5) that is node 2, an item. In
      // an outermost item the depth is 3, so Shift-Tab doesn't take it out of its list.
      const { $from } = state.selection
      return $from.depth > 3 && $from.node(-3).type === nodes.list_item && lift(state, ...rest)
    },
  }
}

export function standardKeymap({ nodes, marks }: Schema, changes: KeyChanges = {}): Keymap {
  const isApple = /Mac|iP(hone|[oa]d)/.test(navigator.platform)
  // exitCode only acts inside a code block and answers false elsewhere, so it has to come before
  // the insertion.
  const breakLine = chainCommands(exitCode, insert(nodes.hard_break))
  const headings = [1, 2, 3, 4, 5, 6].map(
    (level) => [`Shift-Ctrl-${level}`, setBlockType(nodes.heading, { level })] as const,
  )
  const keys: Keymap = {
    'Mod-z': undo,
    'Shift-Mod-z': redo,
    ...(isApple ? { 'Ctrl-Enter': breakLine } : { 'Mod-y': redo }),
    Backspace: undoInputRule,
    'Alt-ArrowUp': joinUp,
    'Alt-ArrowDown': joinDown,
    'Mod-b': toggleMark(marks.strong),
    'Mod-i': toggleMark(marks.em),
    'Mod-`': toggleMark(marks.code),
    'Shift-Ctrl-8': wrapInList(nodes.bullet_list),
    'Shift-Ctrl-9': wrapInList(nodes.ordered_list),
    'Ctrl->': wrapIn(nodes.blockquote),
    'Mod-Enter': breakLine,
    'Shift-Enter': breakLine,
    Enter: splitListItem(nodes.list_item),
    'Mod-[': chainCommands(liftListItem(nodes.list_item), lift),
    'Mod-]': sinkListItem(nodes.list_item),
    'Shift-Ctrl-0': setBlockType(nodes.paragraph),
    'Shift-Ctrl-\\': setBlockType(nodes.code_block),
    ...Object.fromEntries(headings),
    'Mod-_': insert(nodes.horizontal_rule),
  }
  return Object.fromEntries(
    Object.entries(keys).flatMap(([key, command]) => {
      // A key that isn't named in the changes keeps its place. Moving one onto a key that comes
      // later in the table loses it: { 'Mod-b': 'Mod-i' } puts bold on Mod-i, and the entry for
      // italics then overwrites it.
      const changed = changes[key] ?? key
      return changed ? [[changed, command]] : []
    }),
  )
}

/** What a key does in every editor comes first: Mod-Enter leaves a code block before it saves. */
export const afterBaseKeys = (custom: Keymap): Keymap =>
  Object.fromEntries(
    Object.entries(custom).map(([key, command]) => [
      key,
      key in baseKeymap ? chainCommands(baseKeymap[key], command) : command,
    ]),
  )

/**
 * Turns 'shift+enter' into 'Shift-Enter', the spelling that the key tables use.
 */
const keyName = (combo: string) =>
  combo.replace(/\b\w/g, (letter) => letter.toUpperCase()).replaceAll('+', '-')

/**
 * A hotkey has one combination or a list of them, and each gets its own entry. A callback that
 * returns nothing counts as having handled the key; only an explicit false passes it on.
 */
export const keymapOf = (hotkeys: EditorHotkey[]): Keymap =>
  Object.fromEntries(
    hotkeys.flatMap((hotkey) =>
      [hotkey.combo].flat().map((combo) => [keyName(combo), () => hotkey.callback() !== false]),
    ),
  )
