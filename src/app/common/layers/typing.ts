import { isTextField } from './focus'

/** Between two words, those who write pause for less. */
export const typingPause = 1000
let typedAt = -Infinity
/** The first letter of a sentence that is typed where no text goes; 'lost' when its field has gone meanwhile. */
let first: KeyboardEvent | 'lost' | undefined

/** What is typed from now on is the rest of a text whose field has gone. */
export function dropRest(): void {
  first = 'lost'
  typedAt = performance.now()
}
export const hearAll = (): void => void (first = undefined)

/** Touch keyboards say 229 for all keys. Whoever sends a text by Ctrl+Enter may go on to the next one. */
const isLetter = ({ key, keyCode, ctrlKey, metaKey }: KeyboardEvent) => {
  const isCommand = ctrlKey || metaKey
  return keyCode === 229 || (isCommand ? key === 'Enter' : key?.length === 1 && key !== ' ')
}

/** Keys by which people turn to something else. */
export const isWayOut = ({ key }: KeyboardEvent): boolean => /^(Escape|Tab|Arrow.+)$/u.test(key)

/** Plug-ins and the browser's extensions bring fields of their own, also in shadow roots. */
function takesLetters(event: KeyboardEvent): boolean {
  const target = event.composedPath()[0] as HTMLElement
  return (
    target instanceof HTMLSelectElement ||
    target.isContentEditable ||
    (isTextField(target) && !target.matches('[type="checkbox"], [type="radio"]'))
  )
}

/** Whether a key goes on with a sentence beside a field. A letter that something there has used begins none. */
const isRest = ({ key, target, ctrlKey, metaKey }: KeyboardEvent): boolean =>
  (first === 'lost' || (first?.target === target && !first?.defaultPrevented)) &&
  isTyping() &&
  /^(.|Enter|Backspace|Delete)$/u.test(key) &&
  !ctrlKey &&
  !metaKey

/**
 * Also letters that no field takes: theirs may have gone meanwhile. Where they do nothing, neither does what follows
 * them: it would press what has the focus, and act on cards.
 */
function note(event: KeyboardEvent): void {
  if (isRest(event)) {
    event.preventDefault()
    event.stopImmediatePropagation()
    // Whoever presses Enter again and again means it.
    if (first === 'lost' || isLetter(event)) typedAt = performance.now()
    return
  }
  if (isWayOut(event)) hearAll()
  if (!isLetter(event)) return
  typedAt = performance.now()
  first = takesLetters(event) ? undefined : event
}

export const followTyping = (): void => window.addEventListener('keydown', note, true)

/** Whether somebody is in the middle of words, or of those begun after `since`. */
export const isTyping = (since = 0): boolean => typedAt > since && performance.now() < typedAt + typingPause

/**
 * What comes by itself and takes the keyboard away would swallow words: it waits until nobody is typing, nor busy with
 * what `isBusy` tells of. With `since`, only what is typed from then on counts.
 */
export function whenNobodyTypes(step: () => void, isBusy = () => false, since = 0): void {
  const next = isTyping(since) ? typedAt + typingPause : isBusy() ? performance.now() + typingPause : 0
  if (next) setTimeout(() => whenNobodyTypes(step, isBusy, since), next - performance.now())
  else step()
}
