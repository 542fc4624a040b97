import { shallowReactive } from 'vue'
import { session } from '@/store'
import { dropTabCopy } from '../../browser/useTabCopy'
import type { EditorData } from '../types'

/** Pictures and other files that are not in their text yet. Only what is just chosen goes with its menu. */
export type PickedFiles = Map<File, 'chosen' | 'sending' | 'failed'>

const newest = new Map<string, PickedFiles>()
session.onEnd(() => newest.clear())

export const nameOfText = ({ card_id, attribute_id, comment_id }: EditorData): string =>
  ['text', card_id, attribute_id, comment_id].join('-')

/** For an editor of the text. */
export function pickedFor(data: EditorData): PickedFiles {
  const picked: PickedFiles = shallowReactive(new Map())
  newest.set(nameOfText(data), picked)
  return picked
}

/** The text has been given up, and they with it: also those of before a reload. */
export function dropPicked(data: EditorData): void {
  const name = nameOfText(data)
  newest.get(name)?.clear()
  dropTabCopy(`files-${name}`)
}
