import { isTouchScreen, screenSize } from '@/app/common/browser/screenSize'
import { DragScrollHelper, type DragState } from '@/app/common/drag'
import type { EdgeScrolling } from '@/app/view-modes/cardEditing'

export const geometryOf = ({ size, grab }: Pick<DragState, 'size' | 'grab'>) => ({
  ...size,
  mousePosition: grab,
})

/** Scrolls a board while something is carried to its edges. */
export function edgeScroller({ viewport, edges, turnPage }: EdgeScrolling) {
  // Made for a drag: to measure its area any earlier would lay out a board that is only half drawn.
  let helper: DragScrollHelper | undefined
  return {
    get helper() {
      return helper
    },
    start(drag: Pick<DragState, 'size' | 'grab'>): void {
      const scrollable = viewport()
      const isPhone = screenSize.isXS()
      const [x, y] = [edges.x, edges.y].map((edge) => edge?.[isPhone ? 1 : 0])
      // The border of a long list would be past the edge from the start, and on a tablet soon that of any card.
      const isLarge = isTouchScreen() || (!edges.x && drag.size.height > scrollable.clientHeight / 2)
      // Only the edges turn pages now.
      scrollable.style.scrollSnapType = 'none'
      helper?.reset()
      helper = new DragScrollHelper({
        scrollable,
        tolerance: isPhone || isLarge ? 'cursor' : 'border',
        threshold: { left: x, right: x, top: y, bottom: y },
        scroll: isPhone ? turnPage : undefined,
        draggable: geometryOf(drag),
      })
    },
    stop(): void {
      viewport().style.scrollSnapType = ''
      helper?.reset()
    },
  }
}
