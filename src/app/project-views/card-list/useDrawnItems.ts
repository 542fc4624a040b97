import { computed, nextTick, onBeforeUnmount, onMounted, shallowRef, watch, type Ref } from 'vue'
import { itemOf } from '@/app/common/drag'
import { leaveTurn, takeTurn } from './turns'

const SLICE = 10
const PAUSE = 50
/** Lists up to this length are drawn as a whole. */
const WHOLE = 40
/** Pixels around what shows that are drawn as well. */
const MARGIN = 300

interface Range {
  start: number
  end: number
  /** The room that all others take, in pixels. */
  above: number
  below: number
}

/**
 * The items of a scrolled list that have elements. It begins with ten and gains ten more at a time, so that thirty
 * lists leave time for the user. Of a long list, only the part around the visible one is ever drawn.
 */
export function useDrawnItems<Item extends object>(
  items: () => readonly Item[],
  area: Ref<HTMLElement | null>,
  container: Ref<HTMLElement | null>,
) {
  const range = shallowRef<Range>({ start: 0, end: 0, above: 0, below: 0 })
  const heights = new WeakMap<Item, number>()
  /** As last heard: asking the page while lists are being filled would have it laid out each time. */
  const seen = { top: 0, height: 0 }
  let usual = 80
  let timer: ReturnType<typeof setTimeout> | undefined
  let frame = 0

  function grow(): void {
    const { end } = range.value
    const { length } = items()
    if (length > WHOLE && end) return look()
    range.value = { start: 0, end: Math.min(end + SLICE, length), above: 0, below: 0 }
    if (range.value.end < length) timer = setTimeout(() => takeTurn(grow), PAUSE)
  }

  function measure(): void {
    const element = container.value!
    const gap = parseFloat(getComputedStyle(element).rowGap) || 0
    for (const child of element.children) {
      const item = itemOf(child) as Item | undefined
      const height = (child as HTMLElement).offsetHeight
      if (item && height) heights.set(item, (usual = height + gap))
    }
  }

  /** Finds the items around what shows. */
  function look(): void {
    const all = items()
    if (all.length <= WHOLE) return
    const { top, height: shown } = seen
    const next: Range = { start: 0, end: 0, above: 0, below: 0 }
    let y = 0
    all.forEach((item, index) => {
      const height = heights.get(item) ?? usual
      if (y + height < top - MARGIN) {
        next.start = index + 1
        next.above = y + height
      }
      if (y < top + shown + MARGIN) next.end = index + 1
      else next.below += height
      y += height
    })
    const { start, end, above, below } = range.value
    if (next.start !== start || next.end !== end || next.above !== above || next.below !== below) {
      range.value = next
    }
  }
  const onScroll = () => {
    frame ||= requestAnimationFrame(() => {
      frame = 0
      if (!area.value) return
      measure()
      seen.top = area.value.scrollTop
      look()
    })
  }

  takeTurn(grow)
  watch(items, (all, before) => {
    // A filter that finds other cards changes every list at once: they begin anew, those in sight first.
    const isOther = all.length > SLICE && !before.slice(0, SLICE).some((item) => all.includes(item))
    if (isOther) range.value = { start: 0, end: 0, above: 0, below: 0 }
    if (all.length > WHOLE) takeTurn(range.value.end ? look : grow)
    else if (
      !isOther &&
      range.value.end >= Math.min(before.length, WHOLE) &&
      all.length <= before.length + SLICE
    ) {
      range.value = { start: 0, end: all.length, above: 0, below: 0 }
    } else {
      clearTimeout(timer)
      takeTurn(grow)
    }
  })

  let observer: ResizeObserver | undefined
  onMounted(() => {
    observer = new ResizeObserver(([{ contentRect }]) => {
      seen.height = contentRect.height
      takeTurn(look)
    })
    observer.observe(area.value!)
    area.value!.addEventListener('scroll', onScroll, { passive: true })
  })
  onBeforeUnmount(() => {
    observer?.disconnect()
    clearTimeout(timer)
    cancelAnimationFrame(frame)
    leaveTurn(grow)
    leaveTurn(look)
  })

  /** Scrolls to an item that may not be drawn yet. */
  async function reveal(item: Item): Promise<void> {
    const all = items()
    const index = all.indexOf(item)
    if (index < 0 || !area.value) return
    if (index < range.value.start || index >= range.value.end) {
      seen.top = all.slice(0, index).reduce((y, one) => y + (heights.get(one) ?? usual), 0)
      look()
      await nextTick()
      area.value.scrollTop = seen.top
    }
    const element = [...container.value!.children].find((child) => itemOf(child) === item)
    element?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }

  const drawn = computed(() => items().slice(range.value.start, range.value.end))
  return { drawn, range, reveal }
}
