import { scrollAreaOf } from '@/app/common/browser/scrollAreaOf'
import { DragScrollHelper, type DragState } from '@/app/common/drag'

/** Scrolls the open card while something dragged in it is near its top or bottom. */
export function scrollWhileDragging() {
  let scroller: DragScrollHelper
  return {
    start({ element, size: { width, height }, grab }: Pick<DragState, 'element' | 'size' | 'grab'>): void {
      scroller = new DragScrollHelper({
        scrollable: scrollAreaOf(element)!,
        tolerance: 'border',
        threshold: { top: 50, bottom: 50 },
        draggable: { width, height: Math.min(height, 300), mousePosition: grab },
      })
    },
    sort: ({ pointer: { x, y } }: Pick<DragState, 'pointer'>) => void scroller.updateScroll(x, y),
    stop: () => scroller.reset(),
  }
}
