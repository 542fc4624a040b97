import { effectScope, watch } from 'vue'
import { session } from '@/store'
import { keepDraft, readDraft } from './drafts'
import { isOnlyCopy, unsavedTexts } from './unsavedTexts'

const followed = new Set<string>()
session.onEnd(() => followed.clear())

/**
 * Keeps what is typed under a name on the device, too, so that a reload doesn't lose it: for a text that is to become
 * something new. Call it before the composer of that name starts.
 */
export function useDeviceCopy(name: string): void {
  const kept = readDraft(name)
  // Another tab may have gone on with the text, or saved it.
  if ((kept || followed.has(name)) && !isOnlyCopy(name)) unsavedTexts.set(name, kept)
  if (followed.has(name)) return
  followed.add(name)
  const follow = () =>
    watch(
      () => unsavedTexts.get(name) || null,
      // What the server has refused is on the device already, and is sent again after a reload: only what was typed
      // since stays here.
      // What happens to the copy at the end of the session isn't decided here.
      session.guard((text: string | null) => void (isOnlyCopy(name) || keepDraft(name, text))),
      { immediate: true },
    )
  // A text may come back, or go, when its field has gone.
  effectScope(true).run(follow)
}
