import { useEventListener, useResizeObserver } from '@vueuse/core'
import { nextTick, ref, type Ref } from 'vue'
import { visibleHeight } from '../../browser/visibleArea'
import { useSteadyPlace } from './useSteadyPlace'

/**
 * Keeps an element in view while it is typed in and grows, others write above it, or a phone's keyboard comes up.
 * Answers the height that the keyboard leaves, which the element must fit into.
 */
export function useStayInView(element: Ref<HTMLElement | null>, shown?: () => void): Ref<number> {
  const room = ref(visibleHeight())
  const reveal = useSteadyPlace(element)

  useResizeObserver(element, reveal)
  useEventListener(visualViewport, 'resize', () => {
    if (Math.abs(room.value - visibleHeight()) < 2) return
    room.value = visibleHeight()
    void nextTick(() => {
      reveal()
      shown?.()
    })
  })
  return room
}
