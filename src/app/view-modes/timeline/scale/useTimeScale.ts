import { useEventListener, useResizeObserver, useTimeoutFn } from '@vueuse/core'
import { computed, nextTick, onMounted, proxyRefs, shallowRef, watch, type Ref } from 'vue'
import type { Stretch } from './cells'
import { isSameSpan, type Span } from '../../dates/days'
import { useToday } from '../../dates/useToday'
import { cellAt, cellOf, centredOn, extended, firstDayOf, lengthOf, scaleFor, xOf } from './scale'

/** Milliseconds: until scrolling counts as over, and between two extensions of the scale. */
const REST = 200
/** Pixels: what is drawn beside the view, and the steps in which that follows the scrolling. */
const MARGIN = 96
const STEP = 32

/** Of the scroller when a timeline last showed. The next is mostly as wide, and then it is laid out only once. */
let lastWidth = innerWidth

/**
 * The scale of a scrolled timeline, which grows as the user reaches its ends. `period` is written only when the user
 * has moved; `side` is the width of what covers the left of the scroller.
 */
export function useTimeScale(scroller: Ref<HTMLElement | null>, period: Ref<Span>, side: () => number) {
  /** Ahead of `period` while the user scrolls. */
  let shown = period.value
  const room = shallowRef(lastWidth - side())
  const scale = shallowRef(scaleFor(shown, room.value))
  /** Where the scroller is known to stand. A scroll event at that place is none of the user's. */
  const left = shallowRef(xOf(scale.value, shown.first))
  const today = useToday()

  const report = useTimeoutFn(() => (period.value = shown), REST, { immediate: false })
  const pause = useTimeoutFn(extendAtEnd, REST, { immediate: false })

  /** To ask where the scroller stands would lay out what is just being drawn: that waits for the end of the frame. */
  let isPlaced = false

  /** Once the scale has been drawn. */
  async function place(x: number): Promise<void> {
    left.value = x
    await nextTick()
    if (!scroller.value) return
    scroller.value.scrollLeft = left.value
    left.value = scroller.value.scrollLeft
    isPlaced = true
    requestAnimationFrame(() => {
      isPlaced = false
      scrolled()
    })
  }

  function show(next: Span): void {
    shown = next
    scale.value = scaleFor(next, room.value)
    void place(xOf(scale.value, next.first))
  }

  function goTo(next: Span): void {
    report.stop()
    show(next)
    period.value = next
  }

  const widthInSight = () => Math.max((scroller.value?.clientWidth ?? 0) - side(), 0)

  function measure(): void {
    const width = widthInSight()
    if (width === room.value) return
    room.value = width
    // Out of sight it can't be scrolled: then it is placed anew when it shows.
    if (!width) return
    lastWidth = width + side()
    show(shown)
  }

  function extendAtEnd(): void {
    const { scrollLeft, scrollWidth, clientWidth } = scroller.value!
    const isAtStart = scrollLeft <= 0
    if (pause.isPending.value || !clientWidth) return
    if (!isAtStart && scrollLeft + clientWidth < scrollWidth - 1) return
    const { from, width } = scale.value
    scale.value = extended(scale.value, isAtStart ? 'before' : 'after', lengthOf(shown))
    if (isAtStart) void place(scrollLeft + (from - scale.value.from) * width)
    pause.start()
  }

  function scrolled(): void {
    if (isPlaced || !scroller.value) return
    // A view that has grown is scrolled by the browser, which tells of that first.
    if (widthInSight() !== room.value) return measure()
    const { scrollLeft } = scroller.value
    if (scrollLeft === left.value) return
    left.value = scrollLeft
    // Browsers scroll by fractions of a pixel.
    const first = firstDayOf(scale.value.unit, Math.floor(cellAt(scale.value, Math.round(scrollLeft))))
    shown = { first, last: first + shown.last - shown.first }
    report.start()
    extendAtEnd()
  }

  function wheel(event: WheelEvent): void {
    if (!event.shiftKey || !event.deltaY) return
    event.preventDefault()
    scroller.value!.scrollLeft += event.deltaY
  }

  onMounted(() => {
    measure()
    void place(left.value)
  })
  useResizeObserver(scroller, measure)
  watch(side, measure, { flush: 'post' })
  watch(period, (next) => isSameSpan(next, shown) || goTo(next))
  useEventListener(scroller, 'scroll', scrolled, { passive: true })
  useEventListener(scroller, 'wheel', wheel, { passive: false })

  const currentX = computed(() => {
    const { unit, from, width } = scale.value
    return (Math.floor(cellOf(unit, today.value)) - from) * width
  })
  const roughLeft = computed(() => Math.floor(left.value / STEP) * STEP)

  return proxyRefs({
    scale,
    today,
    left,
    room,
    drawn: computed<Stretch>(() => [roughLeft.value - MARGIN, roughLeft.value + room.value + MARGIN]),
    /** Where the cell of today lies, if it is out of view. */
    currentSide: computed(() => {
      if (currentX.value + scale.value.width < left.value) return 'left'
      return room.value && currentX.value > left.value + room.value ? 'right' : undefined
    }),
    goTo,
    centreOn: (span: Span) => goTo(centredOn(span, shown)),
    /** Today may lie beyond the ends of the scale, so scrolling would not do. */
    scrollToCurrent() {
      const days = shown.last - shown.first
      const first = today.value - Math.ceil(days / 2)
      goTo({ first, last: first + days })
    },
  })
}

export type TimeScale = ReturnType<typeof useTimeScale>
