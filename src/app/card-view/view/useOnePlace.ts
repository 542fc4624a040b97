import { useEventListener } from '@vueuse/core'
import { onMounted, shallowRef, type Ref } from 'vue'
import { scrollAreaOf } from '@/app/common/browser/scrollAreaOf'

/**
 * Above a phone's keyboard, the header of a card scrolls along (cardView.css), and so another element scrolls. It goes
 * on from the place of the former. Browsers would give it the one that it had with the last keyboard.
 */
export function useOnePlace(content: Ref<HTMLElement | null>): void {
  const area = shallowRef<HTMLElement>()
  let place = 0

  onMounted(() => (area.value = scrollAreaOf(content.value!)))
  useEventListener(area, 'scroll', () => (place = area.value!.scrollTop), { passive: true })
  useEventListener(visualViewport, 'resize', () => {
    const now = scrollAreaOf(content.value!)
    if (!now || now === area.value) return
    area.value = now
    now.scrollTop = place
  })
}
