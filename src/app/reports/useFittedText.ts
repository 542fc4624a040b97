import { useResizeObserver } from '@vueuse/core'
import { watch, type ShallowRef } from 'vue'

/** Shrinks the one line of an element, from the size that its styles give it, until it fits. */
export function useFittedText(
  target: Readonly<ShallowRef<HTMLElement | null>>,
  text: () => unknown,
  least: number,
): void {
  function fit(): void {
    const element = target.value
    if (!element?.clientWidth) return
    element.style.fontSize = ''
    // In whole pixels, as `scrollWidth` tells it, a text that is a hair too long would seem to fit.
    const line = document.createRange()
    line.selectNodeContents(element)
    const share = element.getBoundingClientRect().width / line.getBoundingClientRect().width
    if (share >= 1) return
    const size = parseFloat(getComputedStyle(element).fontSize)
    element.style.fontSize = `${Math.max(least, Math.floor(size * share))}px`
  }
  useResizeObserver(
    () => target.value?.parentElement,
    () => requestAnimationFrame(fit),
  )
  watch(text, fit, { flush: 'post' })
}
