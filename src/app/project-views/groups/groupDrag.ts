import { DragScrollHelper, type DragOptions } from '@/app/common/drag'
import { screenSize } from '@/app/common/browser/screenSize'
import { services } from '@/app/registry'
import type { CardGroup } from '@/services/records'
import { positionAmongGroups } from './positionAmongGroups'

export interface GroupDragSettings {
  viewport: () => HTMLElement
  /** The groups stand side by side, or below each other. */
  flow: 'row' | 'column'
  /** How near to the edges the board scrolls: for a mouse, and for a finger. */
  edge: number
  fingerEdge: number
  /** The server has answered: from now on the groups stand as the store says. */
  settled: () => void
}

/** How the groups of a board are dragged by their titles into another order. */
export function groupDragOptions(settings: GroupDragSettings): DragOptions<CardGroup, null> {
  const { viewport, flow, edge, fingerEdge, settled } = settings
  const board = new DragScrollHelper()
  return {
    group: 'groups',
    draggable: ':not(.archived)',
    handle: '.card-list-title',
    flow,
    axis: flow === 'row' ? 'x' : 'y',
    overlap: 0.3,
    start({ size, grab }) {
      const isPhone = screenSize.isXS()
      const depth = isPhone ? fingerEdge : edge
      board.update('options', {
        scrollable: viewport(),
        tolerance: isPhone ? 'cursor' : 'border',
        threshold: flow === 'row' ? { left: depth, right: depth } : { top: depth, bottom: depth },
      })
      board.update('scrollable')
      board.update('draggable', { ...size, mousePosition: grab })
    },
    sort: ({ pointer: { x, y } }) => void board.updateScroll(x, y),
    stop({ cancelled, index, item, source, startIndex }) {
      board.reset()
      const position = cancelled ? undefined : positionAmongGroups(source.items(), startIndex, index)
      if (position === undefined) return
      services.cardGroupActions.move(item, position, settled, settled)
    },
  }
}
