import { onScopeDispose, shallowReactive, type ObjectDirective } from 'vue'
import type { Id } from '@/services/records'

/** Notes the lines that have come near the view. A line takes part with `v-near="id"`. */
export function useNearLines() {
  const near = shallowReactive(new Set<Id>())
  const ids = new WeakMap<Element, Id>()
  // Lists scroll with something around them, which the margin of the window doesn't reach into.
  const margins = { rootMargin: '600px 0px', scrollMargin: '600px 0px' }
  const observer = new IntersectionObserver((seen) => {
    for (const { target, isIntersecting } of seen) {
      if (!isIntersecting) continue
      near.add(ids.get(target)!)
      observer.unobserve(target)
    }
  }, margins)
  onScopeDispose(() => observer.disconnect())

  const vNear: ObjectDirective<Element, Id> = {
    mounted(line, { value }) {
      ids.set(line, value)
      observer.observe(line)
    },
    unmounted: (line) => observer.unobserve(line),
  }
  return { near, vNear }
}
