import { useEventListener } from '@vueuse/core'
import { liesAbove } from '../../layers/layers'

/**
 * Hears of clicks outside an area and outside all that is open above it. A click that only ends there, after
 * selecting text or scrolling, is meant for nobody and is stopped.
 */
export function useClickAway(area: () => Element | null | undefined, onClick: () => void): void {
  let press: 'inside' | 'outside' | 'scrolled' | undefined

  function placeOf(event: Event): 'inside' | 'outside' | undefined {
    const element = area()
    const path = event.composedPath()
    if (!element?.checkVisibility() || liesAbove(path[0] as Node, element)) return
    return path.includes(element) ? 'inside' : 'outside'
  }

  function click(event: MouseEvent): void {
    // The keyboard and scripts click without a press.
    const began = event.detail ? press : undefined
    press = undefined
    if (!began || placeOf(event) !== 'outside') return
    if (began === 'outside') return void setTimeout(onClick)
    event.preventDefault()
    event.stopPropagation()
  }

  const options = { capture: true }
  useEventListener(document, 'mousedown', (event) => (press = placeOf(event)), options)
  useEventListener(document, 'scroll', () => press === 'outside' && (press = 'scrolled'), options)
  useEventListener(document, 'click', click, options)
}
