import { createSharedComposable, useIntervalFn } from '@vueuse/core'
import { shallowRef } from 'vue'

/** Answers the time in seconds, and has what asked for it drawn again now and then. One timer serves all entries. */
export const useClock = createSharedComposable(() => {
  const ticks = shallowRef(0)
  useIntervalFn(() => ticks.value++, 30_000)
  return (): number => (void ticks.value, Date.now() / 1000)
})
