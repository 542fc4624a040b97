import {
  useActiveElement,
  useEventListener,
  useMutationObserver,
  useResizeObserver,
  useWindowSize,
} from '@vueuse/core'
import { computed, watch, type Ref } from 'vue'
import { scrollAreaOf } from '../../browser/scrollAreaOf'

/**
 * Keeps an element in its place on the screen while it has the focus and what stands above it grows or shrinks. Left
 * to themselves, browsers keep the place of something else, or of nothing. The answer scrolls it into view.
 */
export function useSteadyPlace(element: Ref<HTMLElement | null>): () => void {
  const active = useActiveElement()
  const { height } = useWindowSize()
  const area = computed(() => {
    // In a low window, as above a phone's keyboard, something else may scroll.
    void height.value
    return element.value?.contains(active.value ?? null) ? scrollAreaOf(element.value) : undefined
  })
  const around = computed(() => [...(area.value?.children ?? [])] as HTMLElement[])
  /** Scrolling doesn't change it. */
  const topIn = (area: HTMLElement) =>
    element.value!.getBoundingClientRect().top - area.getBoundingClientRect().top + area.scrollTop

  let top = 0
  let scrolled = 0
  /** Areas scroll by whole pixels: what that leaves over must not add up. */
  const isOff = () => !!area.value && Math.abs(area.value.scrollTop - scrolled) >= 1

  function stay(): void {
    if (!area.value) return
    const before = top
    top = topIn(area.value)
    scrolled += top - before
    if (isOff()) area.value.scrollTop = scrolled
  }
  function follow(): void {
    if (isOff()) scrolled = area.value!.scrollTop
  }

  const begin = (area: HTMLElement | undefined, _before: unknown, onCleanup: (end: () => void) => void) => {
    if (!area) return
    top = topIn(area)
    scrolled = area.scrollTop
    area.style.overflowAnchor = 'none'
    onCleanup(() => (area.style.overflowAnchor = ''))
  }
  watch(area, begin, { flush: 'sync' })
  useEventListener(area, 'scroll', follow, { passive: true })
  useResizeObserver(around, stay)
  // While lines are exchanged, the area may be too short for a moment, and scroll.
  useMutationObserver(
    area,
    (changes) => changes.some(({ target }) => !element.value?.contains(target)) && stay(),
    { childList: true, subtree: true },
  )

  return () => {
    if (!element.value?.contains(document.activeElement)) return
    stay()
    element.value.scrollIntoView({ block: 'nearest' })
    follow()
  }
}
