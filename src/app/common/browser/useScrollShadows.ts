import { useEventListener, useResizeObserver } from '@vueuse/core'
import { shallowRef, type Ref } from 'vue'

/** Whether something of a scrolled area lies above what shows, and whether something lies below it. */
export function useScrollShadows(area: Ref<HTMLElement | null>, content: Ref<HTMLElement | null>) {
  const isScrolled = shallowRef(false)
  const isCut = shallowRef(false)

  function measure(): void {
    if (!area.value) return
    const { scrollTop, scrollHeight, clientHeight } = area.value
    isScrolled.value = scrollTop > 0
    isCut.value = scrollTop + clientHeight < scrollHeight - 1
  }
  useResizeObserver([area, content], measure)
  useEventListener(area, 'scroll', measure, { passive: true })

  return { isScrolled, isCut }
}
