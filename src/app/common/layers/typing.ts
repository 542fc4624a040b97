/** Between two words, those who write pause for less. */
export const pause = 1000
let typedAt = -Infinity

/** Touch keyboards say 229 for all keys. Whoever sends a text by Ctrl+Enter may go on to the next one. */
const isLetter = ({ key, keyCode, ctrlKey, metaKey }: KeyboardEvent) => {
  const isCommand = ctrlKey || metaKey
  return keyCode === 229 || (isCommand ? key === 'Enter' : key?.length === 1 && key !== ' ')
}

/** Also letters that no field takes: theirs may have gone meanwhile. */
export function followTyping(): void {
  const note = (event: KeyboardEvent) => isLetter(event) && (typedAt = performance.now())
  window.addEventListener('keydown', note, true)
}

/** Whether somebody is in the middle of words, or of those begun after `since`. */
export const isTyping = (since = 0): boolean => typedAt > since && performance.now() < typedAt + pause

/**
 * What comes by itself and takes the keyboard away would swallow words: it waits until nobody is typing, nor busy with
 * what `isBusy` tells of. With `since`, only what is typed from then on counts.
 */
export function whenNobodyTypes(step: () => void, isBusy = () => false, since = 0): void {
  const next = isTyping(since) ? typedAt + pause : isBusy() ? performance.now() + pause : 0
  if (next) setTimeout(() => whenNobodyTypes(step, isBusy, since), next - performance.now())
  else step()
}
