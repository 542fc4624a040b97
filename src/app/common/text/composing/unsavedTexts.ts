import { shallowReactive, watchSyncEffect } from 'vue'
import { session } from '@/store'

/**
 * What was typed and not saved, by the name of what it was typed for. It outlives the field: one that a press
 * elsewhere, a turned phone or another screen took away finds its text here.
 */
export const unsavedTexts = shallowReactive(new Map<string, string>())

session.onEnd(() => unsavedTexts.clear())

/** The names of those that the user meant to save, until they are saved or given up. */
const refused = shallowReactive(new Set<string>())

watchSyncEffect(() => {
  for (const name of refused) if (!unsavedTexts.get(name)) refused.delete(name)
})

export const markRefused = (name: string): void => void refused.add(name)

export const hasRefusedText = (): boolean => refused.size > 0

/** Gives back a text that could not be saved, in front of what was typed since. */
export function returnText(name: string, text: string, separator = '\n'): void {
  const since = unsavedTexts.get(name)
  unsavedTexts.set(name, since ? text + separator + since : text)
  markRefused(name)
}
