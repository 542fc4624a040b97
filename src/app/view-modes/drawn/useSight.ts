import { onBeforeUnmount, onMounted } from 'vue'

/** Pixels around what shows that count as in sight. */
export const MARGIN = 300

/** The stretch of an element that is in sight, in pixels from its top. */
export interface Sight {
  top: number
  bottom: number
  /** It is near, but nothing of it shows yet. */
  isAhead?: boolean
}

/** May read the page, but must not change it. No sight: the element is far from what shows. */
type Looked = (sight: Sight | null) => void

const areas = new Map<HTMLElement, ScrolledArea>()
const moved = new Set<ScrolledArea>()
let frame = 0

/** All at once, so that the page is laid out once. */
function lookAround(): void {
  cancelAnimationFrame(frame)
  frame = 0
  for (const area of moved) area.look()
  moved.clear()
}

/** Tells the elements in a scrolled area where they stand, whenever it scrolls or one of them moves or grows. */
class ScrolledArea {
  private readonly watched = new Map<HTMLElement, Looked>()
  private readonly lookSoon = () => {
    moved.add(this)
    frame ||= requestAnimationFrame(lookAround)
  }
  private readonly sizes = new ResizeObserver(this.lookSoon)
  private readonly arrivals: IntersectionObserver
  private scrolled = { top: 0, left: 0 }
  /** Between the last two looks. */
  private hasScrolled = false

  constructor(private readonly element: HTMLElement) {
    this.arrivals = new IntersectionObserver(this.lookSoon, { root: element, rootMargin: `${MARGIN}px` })
    this.sizes.observe(element)
    element.addEventListener('scroll', this.lookSoon, { passive: true })
    areas.set(element, this)
  }

  watch(element: HTMLElement, looked: Looked): void {
    this.watched.set(element, looked)
    this.sizes.observe(element, { box: 'border-box' })
    this.arrivals.observe(element)
    // What is new is filled before it is painted, unless scrolling has brought it: that is done well ahead.
    if (!moved.size && !this.hasScrolled) queueMicrotask(lookAround)
    this.lookSoon()
  }

  leave(element: HTMLElement): void {
    this.watched.delete(element)
    this.sizes.unobserve(element)
    this.arrivals.unobserve(element)
    if (this.watched.size) return
    this.sizes.disconnect()
    this.arrivals.disconnect()
    this.element.removeEventListener('scroll', this.lookSoon)
    areas.delete(this.element)
    moved.delete(this)
  }

  look(): void {
    // To ask for the size of what the browser skips would make it lay that out.
    if (!this.element.checkVisibility({ contentVisibilityAuto: true })) return
    const { scrollTop, scrollLeft } = this.element
    this.hasScrolled = scrollTop !== this.scrolled.top || scrollLeft !== this.scrolled.left
    this.scrolled = { top: scrollTop, left: scrollLeft }
    const view = this.element.getBoundingClientRect()
    for (const [element, looked] of this.watched) {
      const { top, bottom, left, right, width } = element.getBoundingClientRect()
      const gap = Math.max(top - view.bottom, view.top - bottom, left - view.right, view.left - right)
      const isNear = width > 0 && gap < MARGIN
      const sight = { top: view.top - top - MARGIN, bottom: view.bottom - top + MARGIN, isAhead: gap > 0 }
      looked(isNear ? sight : null)
    }
  }
}

/** Follows how much of an element shows in the area that scrolls it. Any number of them may share one area. */
export function useSight(scroller: () => HTMLElement, element: () => HTMLElement, looked: Looked): void {
  let leave: (() => void) | undefined
  onMounted(() => {
    const area = areas.get(scroller()) ?? new ScrolledArea(scroller())
    const watched = element()
    area.watch(watched, looked)
    leave = () => area.leave(watched)
  })
  onBeforeUnmount(() => leave?.())
}
