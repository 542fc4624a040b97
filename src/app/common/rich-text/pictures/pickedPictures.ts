import { shallowReactive } from 'vue'
import { session } from '@/store'
import { dropTabFiles, hasTabFiles } from '../../files/useTabFiles'
import type { EditorData } from '../types'

/**
 * Pictures and other files that are not in their text yet:
 * - pasted: its menu asks about it, and takes it along when it closes;
 * - waiting: until it is sent, or sent again; the menu begins with it;
 * - sending;
 * - a function: it has come, and waits for a pause in the typing. The function puts it into the text at once;
 * - held: its text is being saved without it.
 */
export type PickedFiles = Map<File, 'pasted' | 'waiting' | 'sending' | 'held' | (() => void)>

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

/** Whether the text would go without some. Before an editor has taken them up, only the tab knows those of a reload. */
export function lacksPicked(data: EditorData): boolean {
  const name = nameOfText(data)
  const picked = newest.get(name)
  if (!picked?.size) return hasTabFiles(name)
  for (const state of [...picked.values()]) if (typeof state === 'function') state()
  return [...picked.values()].some((state) => state !== 'pasted' && state !== 'held')
}

const held = new WeakSet<File>()
export const isHeld = (file: File): boolean => held.has(file)

/** For a text that goes without them: they come into no other. Answers what ends that, once it has gone or stayed. */
export function holdPicked(data: EditorData): (hasGone: boolean) => void {
  const name = nameOfText(data)
  const picked = newest.get(name)
  const files = [...(picked?.keys() ?? [])]
  for (const file of files) {
    held.add(file)
    picked!.set(file, 'held')
  }
  return (hasGone) => {
    if (hasGone && !files.length) return dropTabFiles(name)
    const present = newest.get(name)
    for (const file of files) {
      held.delete(file)
      if (hasGone) for (const other of [picked, present]) other?.delete(file)
      // Another editor is that of the next text. There it waits for the one that the refused text comes back to.
      else if (present === picked) picked?.set(file, 'waiting')
    }
  }
}

/** The text has been given up, and they with it. */
export const dropPicked = (data: EditorData): void => holdPicked(data)(true)
