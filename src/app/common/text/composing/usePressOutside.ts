import { useEventListener } from '@vueuse/core'
import { toValue, type MaybeRefOrGetter } from 'vue'
import { liesAbove } from '../../layers/layers'

/**
 * Hears of presses that are neither in the element nor in anything opened above it. A finger that scrolls the
 * page does not press: browsers tell of `mousedown` only when it was a tap.
 */
export function usePressOutside(
  element: MaybeRefOrGetter<HTMLElement | null>,
  isActive: MaybeRefOrGetter<boolean>,
  onPress: (event: MouseEvent) => void,
): void {
  const listener = (event: MouseEvent) => {
    const own = toValue(element)
    const pressed = event.composedPath()[0]
    if (!own?.checkVisibility() || !(pressed instanceof Element)) return
    if (!own.contains(pressed) && !liesAbove(pressed, own)) onPress(event)
  }
  // Before the page handles the press, which may stop it.
  useEventListener(() => (toValue(isActive) ? document : null), 'mousedown', listener, true)
}
