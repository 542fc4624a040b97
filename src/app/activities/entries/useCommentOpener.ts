import { watch, type Ref } from 'vue'
import { catchFocus } from '@/app/common/layers/focus'
import { isTyping } from '@/app/common/layers/typing'

interface CommentOpener {
  isWriting: Readonly<Ref<boolean>>
  hasDraft: () => boolean
  button: () => HTMLElement | null | undefined
  open: () => void
}

/**
 * When a comment was sent, its editor closes, and the next one may begin without a click. For the button that opens the
 * editor, which gets the first sign, too.
 */
export function useCommentOpener({ isWriting, hasDraft, button, open }: CommentOpener) {
  watch(isWriting, (is) => is || void catchFocus(button))
  return (event: KeyboardEvent): void => {
    const { key, ctrlKey, metaKey } = event
    // A question mark asks for the list of shortcuts. A blank presses the button, unless it goes on with a text.
    const isText = key === ' ' ? isTyping() || hasDraft() : /^[^?]$/u.test(key)
    if (!isText || ctrlKey || metaKey) return
    // On a board, "f" would open the filter.
    event.stopPropagation()
    open()
  }
}
