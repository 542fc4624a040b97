import { watch, type Ref } from 'vue'
import { catchFocus } from '@/app/common/layers/focus'
import { isTyping } from '@/app/common/layers/typing'

/**
 * When a comment was sent, its editor closes, and the next one may begin without a click. For the button that opens the
 * editor, which gets the first sign, too.
 */
export function useCommentOpener(
  isWriting: Readonly<Ref<boolean>>,
  button: () => HTMLElement | null | undefined,
  open: () => void,
) {
  watch(isWriting, (is) => is || void catchFocus(button))
  return (event: KeyboardEvent): void => {
    const { key, ctrlKey, metaKey } = event
    // A question mark asks for the list of shortcuts. A blank presses the button, but not within a sentence.
    if (!(isTyping() ? /^[^?]$/u : /^[^\s?]$/u).test(key) || ctrlKey || metaKey) return
    // On a board, "f" would open the filter.
    event.stopPropagation()
    open()
  }
}
