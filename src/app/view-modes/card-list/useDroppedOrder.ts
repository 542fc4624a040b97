import { nextTick, shallowRef } from 'vue'
import type { Card } from '@/services/records'

/** A list as a drop leaves it, until the cards themselves say so: then it is drawn only once. */
export function useDroppedOrder(cards: () => readonly Card[]) {
  const dropped = shallowRef<readonly Card[]>()
  return {
    all: () => dropped.value ?? cards(),
    apply: (moved: readonly Card[]) => {
      dropped.value = moved
      void nextTick(() => (dropped.value = undefined))
    },
  }
}
