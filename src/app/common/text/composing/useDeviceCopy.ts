import { watch } from 'vue'
import { keepDraft, readDraft } from './drafts'
import { isOnlyCopy, unsavedTexts } from './unsavedTexts'

/**
 * Keeps what is typed under a name on the device, too, so that a reload doesn't lose it: for a text that is to become
 * something new. Call it before the composer of that name starts.
 */
export function useDeviceCopy(name: string): void {
  const kept = readDraft(name)
  if (kept && !unsavedTexts.get(name)) unsavedTexts.set(name, kept)
  watch(
    // What the server has refused is on the device already, and is sent again after a reload.
    () => (isOnlyCopy(name) ? null : unsavedTexts.get(name) || null),
    (text) => keepDraft(name, text),
    // The text is given up, or sent, as the composer closes.
    { flush: 'sync' },
  )
}
