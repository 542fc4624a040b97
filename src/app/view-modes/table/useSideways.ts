import { refDebounced, useEventListener } from '@vueuse/core'
import { computed, shallowRef, type Ref } from 'vue'

/** Pixels beyond what is in sight, for the first frames of the next scrolling. */
const AHEAD = 150

/** Where a table stands between its first and its last column. */
export function useSideways(table: Ref<HTMLElement | null>) {
  const left = shallowRef(0)
  const restsAt = refDebounced(left, 400)
  useEventListener(table, 'scroll', () => (left.value = table.value!.scrollLeft), { passive: true })

  return {
    isScrolledAside: computed(() => left.value > 0),
    /** Where the rows may end while it rests: browsers paint thousands of pixels more, anew with each row that comes. */
    cutAt: computed(() =>
      left.value === restsAt.value ? `calc(${left.value + AHEAD}px + 100cqw)` : undefined,
    ),
  }
}
