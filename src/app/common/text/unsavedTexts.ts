import { shallowReactive } from 'vue'
import { session } from '@/store'

/**
 * What was typed and not saved, by the name of what it was typed for. It outlives the field: one that a press
 * elsewhere, a turned phone or another screen took away finds its text here.
 */
export const unsavedTexts = shallowReactive(new Map<string, string>())

session.onEnd(() => unsavedTexts.clear())

/** Gives back a text that could not be saved, in front of what was typed since. */
export function returnText(name: string, text: string, separator = '\n'): void {
  const since = unsavedTexts.get(name)
  unsavedTexts.set(name, since ? text + separator + since : text)
}
