import { shallowReactive } from 'vue'
import { session } from '@/store'
import { dropTabFiles } from '../../files/useTabFiles'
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

/** Those on their way into the text, and those that have failed. */
export const missingFrom = (data: EditorData): File[] =>
  [...(newest.get(nameOfText(data)) ?? [])].flatMap(([file, state]) => (state === 'chosen' ? [] : file))

/** The text has been given up, and they with it: also those of before a reload. */
export function dropPicked(data: EditorData): void {
  const name = nameOfText(data)
  newest.get(name)?.clear()
  dropTabFiles(name)
}
