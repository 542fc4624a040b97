import { useEventListener } from '@vueuse/core'
import { onBeforeUnmount, shallowRef } from 'vue'
import { readLocal, removeLocal, writeLocal } from '../../browser/localValue'

/** A sent text drops its draft late, when another composer may tell of it already. */
const writes = shallowRef(0)

/** Empty when there is none. What is computed from it follows the writes of this page. */
export function readDraft(key: string): string {
  void writes.value
  return readLocal(key, '')
}

/** Null drops it. */
export function keepDraft(key: string, draft: string | null): void {
  if (draft === null) removeLocal(key)
  else writeLocal(key, draft)
  writes.value++
}

/** Writes drafts to local storage; null drops one. What still waits is written when the page or the component goes. */
export function useDraftWriter() {
  let waiting: [key: string, draft: string | null] | undefined
  let timer: ReturnType<typeof setTimeout> | undefined

  function flush(): void {
    clearTimeout(timer)
    if (!waiting) return
    const [key, draft] = waiting
    waiting = undefined
    keepDraft(key, draft)
  }

  /** Takes the place of a write to the same key that still waits. */
  function write(key: string, draft: string | null, delay = 0): void {
    if (waiting?.[0] !== key) flush()
    clearTimeout(timer)
    waiting = [key, draft]
    if (delay) timer = setTimeout(flush, delay)
    else flush()
  }

  useEventListener('pagehide', flush)
  // A phone may end a page in the background without a word.
  useEventListener(document, 'visibilitychange', flush)
  onBeforeUnmount(flush)

  return { write, flush }
}
