import type { DragOptions, DragState } from '@/app/common/drag'
import { quietly } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { CardListOwner } from '@/app/view-modes/card-list/cardListOwner'
import type { CardDragSettings } from '@/app/view-modes/cardEditing'
import type { Card } from '@/services/records'
import { cardDragOptions } from './cardDrag'
import { rowRefusalOf, type Validity } from './refusals'

/** A row may be far wider than the table shows: its copy is the part that is in sight. */
function fitCopy({ copy, source, size }: DragState<Card, CardListOwner>, viewport: HTMLElement): void {
  const view = viewport.getBoundingClientRect()
  const hidden = Math.max(view.left - source.container.getBoundingClientRect().left, 0)
  Object.assign(copy.style, {
    gridTemplateColumns: getComputedStyle(source.container).gridTemplateColumns,
    left: `${hidden}px`,
    width: `${Math.min(size.width - hidden, viewport.clientWidth)}px`,
  })
  copy.scrollLeft = hidden
}

/** How the rows of a table are dragged: as the cards of lists are, but groups may ask more of them. */
export function rowDragOptions(settings: CardDragSettings): DragOptions<Card, CardListOwner> {
  const { boardContext, cardsService } = services
  const cards = cardDragOptions(settings)
  let running: unknown

  return {
    ...cards,
    axis: 'y',
    delay: 100,
    inset: { width: 1, height: 1 },
    duplication: (drag) => boardContext.getSecondGroupBy()?.isNothing() !== false && cards.duplication!(drag),

    disabledLists(drag, lists, report) {
      const [origin] = drag.source.owner.getGroups()
      function refuse(validity?: Validity): void {
        for (const { owner } of lists) {
          const [group] = owner.getGroups()
          owner.place.refusal = (group && rowRefusalOf(drag.item, { group, origin, validity })) ?? ''
        }
        report(lists.filter(({ owner }) => owner.place.refusal))
      }
      // What needs no server holds at once, and also if that never answers.
      refuse()
      const type = boardContext.getFirstGroupBy()?.getGroupType(true)
      if (!type || !lists.some(({ owner }) => owner.getGroups()[0]?.validation_rule)) return
      const request = cardsService.check_valid_groups.prepare({ card_id: drag.item.id, type_id: type.id })
      quietly<Validity>(request.get).then(
        (validity) => running === drag && refuse(validity),
        () => {},
      )
    },

    start(drag) {
      running = drag
      fitCopy(drag, settings.viewport())
    },
    stop(drag) {
      running = undefined
      cards.stop!(drag)
    },
  }
}
