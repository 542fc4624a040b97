/*
 * Lets the groups of one level be put into another order by their titles, and has
 * `cardGroupActions` write the new position.
 */
import type { DragOptions } from '@/app/common/drag'
import { services } from '@/app/registry'
import type { GroupDragSettings } from '@/app/view-modes/cardEditing'
import type { CardGroup } from '@/services/records'
import { boardArea } from './boardArea'
import { positionAmongGroups } from './positionAmongGroups'

/** How the groups of a level are dragged by their titles into another order. */
export function groupDragOptions(settings: GroupDragSettings): DragOptions<CardGroup, null> {
  const { level, flow, axis, settled } = settings
  return {
    group: `groups-${level}`,
    draggable: ':not(.archived)',
    handle: '.card-list-title',
    flow,
    axis,
    overlap: 0.3,
    scrolls: () => [boardArea(settings)],
    stop({ cancelled, index, item, source, startIndex }) {
      // A cancelled drag ends like a drop without a new position: nothing is written and `settled`
      // isn't called. Position 0 does count.
      const position = cancelled ? undefined : positionAmongGroups(source.items(), startIndex, index)
      if (position === undefined) return
      // Given twice, so that it also runs when the move fails.
      services.cardGroupActions.move(item, position).then(settled, settled)
    },
  }
}
