import { getOverflowAncestors } from '@floating-ui/dom'

/** The nearest element around this one that scrolls up and down. */
export const scrollAreaOf = (element: Element): HTMLElement | undefined =>
  getOverflowAncestors(element).find(
    (area): area is HTMLElement =>
      area instanceof HTMLElement && /auto|scroll/.test(getComputedStyle(area).overflowY),
  )
