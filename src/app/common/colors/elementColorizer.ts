/*
 * Paints an element through its inline style and hands back the way to undo it.
 */
import { darkenColor, safeColor, textColor } from './colors'

declare module '@/app/registry' {
  interface Services {
    elementColorizer: typeof elementColorizer
  }
}

export const elementColorizer = {
  /** Without `fgColor` the text gets the colour that reads best. The answer puts the element's own colours back. */
  apply(
    element: HTMLElement,
    bgColor?: string | null,
    fgColor?: string | null,
    highlightOnOver = false,
  ): () => void {
    // Taken at the time of the call: undo an earlier colouring first, or its colours count as the
    // element's own.
    const { backgroundColor, color } = element.style
    const background = safeColor(bgColor)
    // A background that is no colour leaves the former one.
    const paint = () => (element.style.backgroundColor = background ?? backgroundColor)
    const darken = () => (element.style.backgroundColor = darkenColor(background!, 10))
    paint()
    element.style.color = safeColor(fgColor) ?? (background ? textColor(background) : color)
    if (highlightOnOver && background) {
      element.addEventListener('pointerenter', darken)
      element.addEventListener('pointerleave', paint)
    }
    // Both listeners go too, or the next hover would paint the element again.
    return () => {
      element.removeEventListener('pointerenter', darken)
      element.removeEventListener('pointerleave', paint)
      Object.assign(element.style, { backgroundColor, color })
    }
  },
}
