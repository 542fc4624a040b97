import { refDebounced, useEventListener } from '@vueuse/core'
import { computed, shallowRef, type Ref } from 'vue'

/** Pixels beside what is in sight that are painted too. While the table moves, its place counts in steps. */
const BESIDE = { resting: 120, moving: 450 }
const STEP = 200

/** Where a table stands between its first and its last column. */
export function useSideways(table: Ref<HTMLElement | null>) {
  const left = shallowRef(0)
  const restsAt = refDebounced(left, 400)
  useEventListener(table, 'scroll', () => (left.value = table.value!.scrollLeft), { passive: true })

  /** Browsers would paint thousands of pixels more, anew with each row that comes. Screen readers still have all cells. */
  const clipPath = computed(() => {
    const [at, beside] =
      left.value === restsAt.value
        ? [left.value, BESIDE.resting]
        : [Math.round(left.value / STEP) * STEP, BESIDE.moving]
    return `inset(-4px calc(100% - 100cqw - ${at + beside}px) -4px ${at - beside}px)`
  })
  return { clipPath, isScrolledAside: computed(() => left.value > 0) }
}
