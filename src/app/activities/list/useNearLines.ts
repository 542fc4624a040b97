import { onScopeDispose, shallowReactive, type ObjectDirective } from 'vue'
import type { Id } from '@/services/records'
import type { Entry } from '../activitiesAggregator'

/** So many lines are drawn at a time. */
const GAP = 5
/** In very long lists more, or the gaps themselves would be too many. */
const WIDE_GAP = 20

/** A line, or the room for some that have not been drawn yet. */
type Row = { item: Entry; gap?: undefined } | { item?: undefined; gap: Id[] }

/** Has the lines of a long list drawn when they come near the view. Once drawn, they stay. */
export function useNearLines(isDrawnAtOnce: (item: Entry) => boolean, count: () => number) {
  const near = shallowReactive(new Set<Id>())
  const gaps = new WeakMap<Element, Id[]>()
  // Lists scroll with something around them, which the margin of the window doesn't reach into.
  const margins = { rootMargin: '600px 0px', scrollMargin: '600px 0px' }
  const observer = new IntersectionObserver((seen) => {
    for (const { target, isIntersecting } of seen) {
      if (isIntersecting) for (const id of gaps.get(target)!) near.add(id)
    }
  }, margins)
  onScopeDispose(() => observer.disconnect())

  function rowsOf(entries: Entry[]): Row[] {
    const rows: Row[] = []
    const size = count() > 1000 ? WIDE_GAP : GAP
    for (const item of entries) {
      const gap = rows.at(-1)?.gap
      if (isDrawnAtOnce(item) || near.has(item.id)) rows.push({ item })
      else if (gap && gap.length < size) gap.push(item.id)
      else rows.push({ gap: [item.id] })
    }
    return rows
  }

  const vGap: ObjectDirective<Element, Id[]> = {
    mounted(element, { value }) {
      gaps.set(element, value)
      observer.observe(element)
    },
    updated: (element, { value }) => void gaps.set(element, value),
    unmounted: (element) => observer.unobserve(element),
  }
  return { rowsOf, vGap }
}
