import type { DragOptions } from '@/app/common/drag'
import { services } from '@/app/registry'
import type { GroupDragSettings } from '@/app/view-modes/cardEditing'
import type { CardGroup } from '@/services/records'
import { edgeScroller } from './edgeScroller'
import { positionAmongGroups } from './positionAmongGroups'

/** How the groups of a level are dragged by their titles into another order. */
export function groupDragOptions(settings: GroupDragSettings): DragOptions<CardGroup, null> {
  const { level, flow, axis, settled } = settings
  const board = edgeScroller(settings)
  return {
    group: `groups-${level}`,
    draggable: ':not(.archived)',
    handle: '.card-list-title',
    flow,
    axis,
    overlap: 0.3,
    start: (drag) => board.start(drag),
    sort: ({ pointer: { x, y } }) => void board.helper?.updateScroll(x, y),
    stop({ cancelled, index, item, source, startIndex }) {
      board.stop()
      const position = cancelled ? undefined : positionAmongGroups(source.items(), startIndex, index)
      if (position === undefined) return
      services.cardGroupActions.move(item, position).then(settled, settled)
    },
  }
}
