import { watch, type Ref } from 'vue'
import { catchFocus } from '@/app/common/layers/focus'

/**
 * Comment sent, then its editor closes: the next one may begin without a click. For the button that opens the editor,
 * which gets the letter, too.
 */
export function useCommentOpener(
  isWriting: Readonly<Ref<boolean>>,
  button: () => HTMLElement | null | undefined,
  open: () => void,
) {
  watch(isWriting, (is) => is || void catchFocus(button))
  return ({ key, ctrlKey, metaKey }: KeyboardEvent): void => {
    if (/^[\p{L}\p{N}]$/u.test(key) && !ctrlKey && !metaKey) open()
  }
}
