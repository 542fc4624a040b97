import { watch } from 'vue'
import { addClosable } from './closing'

/** "Back" leads from what was opened in a page's place to that page again. */
export function leadBack(opened: () => unknown, close: () => void): void {
  const follow = (is: boolean, _before: unknown, onCleanup: (end: () => void) => void) => {
    if (is) onCleanup(addClosable({ close: (reason) => void (reason === 'back' && close()) }))
  }
  watch(() => !!opened(), follow, { immediate: true })
}
