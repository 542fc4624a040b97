import { useEventListener, useResizeObserver } from '@vueuse/core'
import { onUpdated, watch, type Ref } from 'vue'
import type { Day } from '../dates/days'

interface Place {
  scroller: Ref<HTMLElement | null>
  /** Of each week, in the order of `weeks`. */
  rows: () => HTMLCollection
  /** The first day of each. */
  weeks: () => readonly Day[]
  today: () => Day
}

/** Brings the row of today into sight, and keeps it there however the others grow, until the user takes over. */
export function useTodayInSight({ scroller, rows, weeks, today }: Place) {
  let isLeading = true
  function show(): void {
    if (!isLeading) return
    const row = rows()[weeks().findIndex((week) => today() - week < 7)] as HTMLElement | undefined
    scroller.value!.scrollTop = row ? row.offsetTop - (rows()[0] as HTMLElement).offsetTop : 0
  }
  function lead(): void {
    isLeading = true
    show()
  }
  const takeOver = () => void (isLeading = false)
  useEventListener(scroller, ['wheel', 'pointerdown', 'focusin'], takeOver, { passive: true })
  useResizeObserver(scroller, show)
  onUpdated(show)
  watch(weeks, lead, { flush: 'post' })
  return { followToday: lead, takeOver }
}
