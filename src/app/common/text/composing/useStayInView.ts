import { useEventListener, useResizeObserver } from '@vueuse/core'
import { nextTick, ref, type Ref } from 'vue'

/**
 * Keeps an element in view while it is typed in and grows, or a phone's keyboard comes up. Answers the height that
 * the keyboard leaves, which the element must fit into.
 */
export function useStayInView(element: Ref<HTMLElement | null>, shown?: () => void): Ref<number> {
  const measure = () => (visualViewport ? visualViewport.height * visualViewport.scale : innerHeight)
  const room = ref(measure())

  function reveal(): void {
    if (element.value?.contains(document.activeElement)) element.value.scrollIntoView({ block: 'nearest' })
  }

  useResizeObserver(element, reveal)
  useEventListener(visualViewport, 'resize', () => {
    if (Math.abs(room.value - measure()) < 2) return
    room.value = measure()
    void nextTick(() => {
      reveal()
      shown?.()
    })
  })
  return room
}
