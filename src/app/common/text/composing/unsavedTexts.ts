import { shallowReactive, watchSyncEffect } from 'vue'
import { session } from '@/store'
import { hasTabCopy } from '../../browser/useTabCopy'

/** What a form keeps. One that was only opened has nothing to lose. */
export interface Input {
  readonly isTyped: boolean
}

/**
 * What was typed and not saved, by the name of what it was typed for. It outlives its field: one that a press elsewhere,
 * a turned phone or another screen took away finds it here.
 */
export const unsavedTexts = shallowReactive(new Map<string, string>())

/** The same for forms, which keep more than a text: `keptInput` says what. */
export const unsavedInputs = shallowReactive(new Map<string, unknown>())

/** Those that the user meant to save, until they are saved or given up; then the device lets go of its copies. */
const refused = shallowReactive(new Map<string, (() => void)[]>())

session.onEnd(() => {
  refused.clear()
  unsavedTexts.clear()
  unsavedInputs.clear()
})

watchSyncEffect(() => {
  for (const [name, copies] of refused) {
    if (unsavedTexts.get(name)) continue
    refused.delete(name)
    for (const letGo of copies) letGo()
  }
})

export function markRefused(name: string, letGo?: () => void): void {
  refused.set(name, [...(refused.get(name) ?? []), ...(letGo ? [letGo] : [])])
}

/** Whether the end of the session would take something along that was begun in this tab. */
export const hasUnsaved = (): boolean =>
  hasTabCopy() ||
  [...unsavedTexts.values(), ...unsavedInputs.values()].some((typed) =>
    typeof typed === 'string' ? typed.trim() : (typed as Input).isTyped,
  )

export const hasRefusedText = (): boolean => refused.size > 0

/** The text was to become something new, which stands nowhere else. */
export const isOnlyCopy = (name: string): boolean => !!refused.get(name)?.length

/** Gives back a text that could not be saved, in front of what was typed since. */
export function returnText(name: string, text: string, separator = '\n'): void {
  const since = unsavedTexts.get(name)
  unsavedTexts.set(name, since ? text + separator + since : text)
}
