import { useRafFn } from '@vueuse/core'
import { computed, shallowRef, type ComputedRef } from 'vue'

const PER_FRAME = 3

/** The items of a list that has just appeared, a few more with each frame until all are there, and all from then on. */
export function useGradually<Item>(items: () => readonly Item[]): ComputedRef<readonly Item[]> {
  const count = shallowRef(PER_FRAME)
  const { pause } = useRafFn(() => {
    count.value += PER_FRAME
    if (count.value < items().length) return
    count.value = Infinity
    pause()
  })
  return computed(() => (count.value < items().length ? items().slice(0, count.value) : items()))
}
