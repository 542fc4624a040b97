import { useEventListener } from '@vueuse/core'
import { onBeforeUnmount, shallowRef } from 'vue'
import { isStored, readLocal, removeLocal, writeLocal } from '../../browser/localValue'

/** A sent text drops its draft late, when another composer may tell of it already: here, or in another tab. */
const writes = shallowRef(0)
useEventListener('storage', () => writes.value++)

/** Several tabs may write something new under one key. Each has a part of the draft then. */
function partsOf(key: string): string[] {
  const draft = readLocal(key, '')
  return draft ? [draft] : readLocal<string[]>(key, [])
}

/** Empty when there is none. What is computed from it follows all writes. */
export function readDraft(key: string): string {
  void writes.value
  return partsOf(key).join('\n\n')
}

const listKey = 'drafts'

const listed = () => readLocal<string[]>(listKey, [])

/** Where the stored text is kept from which the writing of a draft began. It goes with the draft. */
export const originKey = (key: string): string => `${key}-origin`

/** Where the draft of a stored text is kept that the present one has gone on from. Tabs that show it follow. */
export const formerKey = (key: string): string => `${key}-former`

/** Where all drafts are, and their list: they lie among many other things of the device. */
export const draftKeys = (): string[] => [listKey, ...listed().flatMap((key) => [key, originKey(key)])]

export const allDrafts = (): string[] => listed().map(readDraft).filter(Boolean)

/** The storage may be full. Then a draft ends with the page. */
export const hasUnstoredDraft = (): boolean => listed().some((key) => !isStored(key))

/** Null drops it. */
export function keepDraft(key: string, draft: string | string[] | null): void {
  const others = listed().filter((held) => held !== key)
  if (draft?.length) writeLocal(key, draft)
  else for (const dropped of [originKey(key), formerKey(key), key]) removeLocal(dropped)
  writeLocal(listKey, draft?.length ? [...others, key] : others)
  writes.value++
}

/**
 * Puts a text in the place of what the same composer has written before, and leaves the parts of others, also one with
 * the very same words.
 */
export function replaceDraft(key: string, former: string, draft: string | null): void {
  const held = partsOf(key)
  const own = held.indexOf(former)
  const others = held.filter((_, index) => index !== own)
  const parts = draft ? [...others, draft] : others
  keepDraft(key, parts.length > 1 ? parts : (parts[0] ?? null))
}

/** Puts what could not be sent in front of what was typed since. */
export function returnDraft(key: string, text: string): void {
  const since = partsOf(key)
  keepDraft(key, since.length ? [text, ...since] : text)
}

/**
 * Writes drafts to local storage; null drops one. What still waits is written when the page or the component goes. Of a
 * new text, other tabs may write drafts of their own.
 */
export function useDraftWriter(isNew: () => boolean) {
  let own = ''
  let waiting: [key: string, draft: string | null] | undefined
  let timer: ReturnType<typeof setTimeout> | undefined

  function flush(): void {
    clearTimeout(timer)
    if (!waiting) return
    const [key, draft] = waiting
    waiting = undefined
    if (isNew()) replaceDraft(key, own, draft)
    // Who has written nothing leaves the draft of another tab alone.
    else if (draft || own) {
      // The other tabs ask for it as soon as they hear of the draft.
      if (draft) writeLocal(formerKey(key), own)
      keepDraft(key, draft)
    }
    own = draft ?? ''
  }

  /** Answers the draft that is to be gone on with. */
  function open(key: string): string {
    own = readDraft(key)
    if (partsOf(key).length > 1) keepDraft(key, own)
    return own
  }

  /** Takes the place of a write to the same key that still waits. */
  function write(key: string, draft: string | null, delay = 0): void {
    if (waiting?.[0] !== key) flush()
    clearTimeout(timer)
    waiting = [key, draft]
    if (delay) timer = setTimeout(flush, delay)
    else flush()
  }

  /** What was written stays as it is, and the next draft stands beside it. */
  const leave = () => void (own = '')

  useEventListener('pagehide', flush)
  // A phone may end a page in the background without a word.
  useEventListener(document, 'visibilitychange', flush)
  onBeforeUnmount(flush)

  return { open, write, flush, leave }
}
