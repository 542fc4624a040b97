import { computed, nextTick, onBeforeUnmount, shallowRef, watch } from 'vue'
import { itemOf } from '@/app/common/drag'
import { sameList } from '../groups/sameList'
import { Heights } from './Heights'
import { awaitTurn, leaveTurn, takeTurn } from './turns'
import { MARGIN, useSight, type Sight } from './useSight'

/** A list that scrolls by itself is drawn as a whole up to this length. */
const WHOLE = 40
/** An item with one of these in it is in use: it has the focus, is being dragged, or shows a menu. */
const IN_USE = ':focus, [data-drag-source], [aria-haspopup][aria-expanded="true"]'

export interface DrawnList<Item> {
  items: () => readonly Item[]
  /** Holds the elements, each of which names its item with `v-drag-item`. It needs a border of no colour. */
  container: () => HTMLElement
  scroller: () => HTMLElement
  /** The scroller holds other lists as well. */
  isShared?: boolean
  /** The list is made as it comes into sight: its first items needn't wait for a look at the page. */
  isInSight?: boolean
  /** Of items that were never drawn, with the gap below them: of all alike, or of each. */
  usualHeight?: number
  heightOf?: (item: Item) => number
  /** Items are lists themselves, and appear one by one. */
  isHeavy?: boolean
  /** An item that stays drawn wherever the list is scrolled. Those in use stay by themselves. */
  kept?: () => Item | undefined
}

/** The items of a scrolled list that have elements: those around what shows. `room` is the style that stands for the rest. */
export function useDrawnItems<Item extends object>(list: DrawnList<Item>) {
  const { items, container, isShared, heightOf } = list
  const heights = new Heights(list.usualHeight ?? 80, heightOf)
  const drawn = shallowRef<readonly Item[]>([])
  const above = shallowRef(0)
  const below = shallowRef(0)
  let all: readonly Item[] = []
  // To ask for the height of the window would lay out the page, for each list anew.
  let sight: Sight | null =
    isShared && !list.isInSight ? null : { top: 0, bottom: screen.height, isAhead: true }
  let inUse: Item[] = []
  /** Until it has been drawn whole for the first time, it grows by what its turns allow. */
  let isFilling = true

  const elements = () => [...container().children] as HTMLElement[]

  function measure(): void {
    const gap = parseFloat(getComputedStyle(container()).rowGap) || 0
    const found = new Map<Item, number>()
    inUse = []
    for (const element of elements()) {
      const item = itemOf(element) as Item | undefined
      if (!item) continue
      if (element.offsetHeight) found.set(item, element.offsetHeight + gap)
      if (element.matches(IN_USE) || element.querySelector(IN_USE)) inUse.push(item)
    }
    heights.note(found)
  }

  function range(): [start: number, end: number] {
    if (!isShared && all.length <= WHOLE) return [0, all.length]
    if (!sight) return [0, 0]
    return [Math.max(heights.countAbove(sight.top) - 1, 0), heights.countAbove(sight.bottom)]
  }

  function draw(allowance = Infinity): number {
    const [start, wanted] = range()
    const more = list.isHeavy ? 1 : allowance
    const end = isFilling ? Math.min(wanted, start + drawn.value.length + more) : wanted
    if (end < wanted) awaitTurn(draw, sight?.isAhead)
    else isFilling = start === end
    // What is kept stands right beside the others: nobody sees it there.
    const kept = [...new Set([...inUse, list.kept?.()])].map((item) => (item ? all.indexOf(item) : -1))
    const keptOf = (isThere: (index: number) => boolean) =>
      kept
        .filter((index) => index >= 0 && isThere(index))
        .sort((a, b) => a - b)
        .map((index) => all[index])
    const [before, after] = [keptOf((index) => index < start), keptOf((index) => index >= end)]
    const heightOfAll = (some: Item[]) => some.reduce((sum, item) => sum + heights.of(item), 0)
    above.value = heights.topOf(start) - heightOfAll(before)
    below.value = heights.topOf(all.length) - heights.topOf(end) - heightOfAll(after)

    const former = drawn.value
    drawn.value = sameList(former, [...before, ...all.slice(start, end), ...after])
    return drawn.value === former ? 0 : drawn.value.filter((item) => !former.includes(item)).length
  }
  const redraw = () => (sight ? takeTurn(draw, sight.isAhead) : void draw())

  watch(
    () => [items(), heightOf && items().map(heightOf), list.kept?.()] as const,
    ([next]) => {
      heights.setItems((all = next))
      redraw()
    },
    { immediate: true },
  )
  useSight(list.scroller, container, (seen) => {
    if (!seen && !drawn.value.length) return void (sight = null)
    measure()
    sight = seen
    redraw()
  })
  onBeforeUnmount(() => leaveTurn(draw))

  /** Scrolls to an item that may not be drawn yet. Answers its element. */
  async function reveal(item: Item): Promise<HTMLElement | undefined> {
    const index = all.indexOf(item)
    if (index < 0) return undefined
    const top = heights.topOf(index)
    if (!sight || top < sight.top || top >= sight.bottom) sight = { top: top - MARGIN, bottom: top + MARGIN }
    draw()
    await nextTick()
    const element = elements().find((child) => itemOf(child) === item)
    element?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
    return element
  }

  // Browsers keep what shows in its place when borders change, but not when margins or paddings do.
  const room = computed(() => ({ borderTopWidth: `${above.value}px`, borderBottomWidth: `${below.value}px` }))
  return { drawn, room, reveal }
}
