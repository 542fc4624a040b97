import { shallowReactive } from 'vue'
import { session } from '@/store'
import { dropTabFiles, hasTabFiles } from '../../files/useTabFiles'
import type { EditorData } from '../types'

/**
 * Pictures and other files that are not in their text yet. What is just chosen goes with its menu; what waits, for
 * instance after a failure, is asked about when the menu next opens.
 */
export type PickedFiles = Map<File, 'chosen' | 'sending' | 'waiting'>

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

/** Whether some are on their way, or wait. Before an editor has taken them up, only the tab knows those of a reload. */
export function lacksPicked(data: EditorData): boolean {
  const name = nameOfText(data)
  const states = [...(newest.get(name)?.values() ?? [])]
  return states.length ? states.some((state) => state !== 'chosen') : hasTabFiles(name)
}

/**
 * Gives them up, also those of before a reload. Answers how they wait there again, for a text that was to go without
 * them and has stayed.
 */
export function dropPicked(data: EditorData): () => void {
  const name = nameOfText(data)
  const picked = newest.get(name)
  const dropped = [...(picked?.keys() ?? [])]
  if (dropped.length) picked!.clear()
  else dropTabFiles(name)
  return () => dropped.forEach((file) => picked!.set(file, 'waiting'))
}
