import { computed, shallowRef, watchEffect, type ComputedRef } from 'vue'

/** Sections that are each work enough for a frame: the first at once, then one more with every frame. */
export function useOnePerFrame<Item>(items: () => readonly Item[]): ComputedRef<readonly Item[]> {
  const count = shallowRef(1)
  watchEffect((onCleanup) => {
    if (count.value >= items().length) return
    const frame = requestAnimationFrame(() => count.value++)
    onCleanup(() => cancelAnimationFrame(frame))
  })
  return computed(() => items().slice(0, count.value))
}
