import type { EditorState } from 'prosemirror-state'
import { schemaData } from '../markdown/schema'
import type { EditorMention } from '../types'

/** A mention that is being typed. */
export interface Completion {
  candidates: EditorMention[]
  /** The at sign and the word after it. */
  from: number
  to: number
}

/** The text before the cursor, back to the start of its block or to what is no text. */
export const lineBefore = ({ selection: { $from } }: EditorState): string =>
  $from.parent.textBetween(0, $from.parentOffset, null, '\0').split('\0').at(-1)!

export function scanForMention(state: EditorState): Completion | undefined {
  const { $from, empty } = state.selection
  const line = lineBefore(state)
  if (!empty || $from.parent.type.spec.code || !/(^|\s)@/.test(line)) return
  const start = line.lastIndexOf(line.includes('@@') ? '@@' : '@')
  const word = line.slice(start + 1).toLowerCase()
  const candidates = schemaData(state.schema).mentions.filter(({ username }) =>
    username.toLowerCase().startsWith(word),
  )
  if (candidates.length) return { candidates, from: $from.pos - (line.length - start), to: $from.pos }
}
