import { shallowRef, watch } from 'vue'
import type { Card } from '@/services/records'
import { isDropUnderWay } from './cardListOwner'

/** A list as a drop left it, until the cards themselves say so, or the move is refused. */
export function useDroppedOrder(cards: () => readonly Card[]) {
  const dropped = shallowRef<readonly Card[]>()
  watch(cards, () => (dropped.value = undefined))
  watch(isDropUnderWay, (isUnderWay) => isUnderWay || (dropped.value = undefined))
  return {
    all: () => dropped.value ?? cards(),
    apply: (moved: readonly Card[]) => void (dropped.value = moved),
  }
}
