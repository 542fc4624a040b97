import { computed, onScopeDispose, shallowRef, type ComputedRef } from 'vue'
import { screenSize } from '@/app/common/browser/screenSize'
import { awaitTurn, beginView, leaveTurn } from './turns'

/** An empty list takes as long to draw as this many cards. */
export const LIST_COST = 2
const USUAL_WIDTH = 300

/** A phone shows one, and a strip of the next, which may follow. */
const thatFit = () => (screenSize.isXS() ? 1 : Math.ceil(screen.width / USUAL_WIDTH))

/** The lists of a view that has just appeared: those that fill the screen, then a few more with each turn. */
export function useGradually<Item>(
  items: () => readonly Item[],
  atOnce = thatFit(),
): ComputedRef<readonly Item[]> {
  const count = shallowRef(atOnce)
  function addSome(allowance: number): number {
    const added = Math.ceil(allowance / LIST_COST)
    count.value += added
    if (count.value < items().length) awaitTurn(addSome, true)
    else count.value = Infinity
    return added * LIST_COST
  }
  beginView()
  awaitTurn(addSome, true)
  onScopeDispose(() => leaveTurn(addSome))
  return computed(() => (count.value < items().length ? items().slice(0, count.value) : items()))
}
