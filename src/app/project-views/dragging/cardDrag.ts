/*
 * Sets up how cards are dragged between the lists of a board, from the first hover to the written
 * drop. While a card is carried, the callbacks mark the list under it and note on the others why
 * they refuse it. On release, `stop` clears the mark, shows the drop through `showDrop` and has
 * the target's owner write it, with a position from `getNewPosition`.
 */
import type { DragList, DragOptions, DragState } from '@/app/common/drag'
import { services } from '@/app/registry'
import type { CardListOwner } from '@/app/view-modes/card-list/cardListOwner'
import { showDrop } from '@/app/view-modes/card-list/dropUnderWay'
import type { CardDragSettings } from '@/app/view-modes/cardEditing'
import type { Card } from '@/services/records'
import { boardArea } from './boardArea'
import { getNewPosition } from './newPosition'
import { refusalOf } from './refusals'

type CardDrag = DragState<Card, CardListOwner>
type CardDragList = DragList<Card, CardListOwner>

/**
 * Counts the cards that the store holds. Without any it gives 0, which `getNewPosition` raises to
 * 1.
 */
const lastPosition = (parentId: Card['parent_id']): number => {
  let last = 0
  for (const { position } of services.cardStore.query({ parent_id: parentId }))
    last = Math.max(last, position)
  return last
}

/**
 * Passes `startIndex` on only within one list: its presence is what tells `getNewPosition` that
 * the card didn't come from elsewhere.
 */
function positionOf({ item, source, target, startIndex, index }: CardDrag): number | undefined {
  const { boardContext } = services
  if (!target || target.owner.isSorted()) return undefined
  const isFiltering = boardContext.isActive() && boardContext.isFiltering()
  return getNewPosition({
    card: item,
    cards: target.items(),
    index,
    startIndex: source === target ? startIndex : undefined,
    group: target.owner.getGroups()[0],
    isShown: isFiltering ? (card) => boardContext.matchCard(card) : undefined,
    lastPosition,
  })
}

/** How cards are dragged on a board: one for all its lists. */
export function cardDragOptions(settings: CardDragSettings): DragOptions<Card, CardListOwner> {
  let hovered: CardListOwner | undefined

  function hover(owner?: CardListOwner): void {
    if (hovered) hovered.place.isHovered = false
    if (owner) owner.place.isHovered = true
    hovered = owner
  }

  return {
    group: 'cards',
    draggable: ':not(.archived):not(.locked):not(.sortable-disabled)',
    inset: { height: 1 },
    // A false in the settings wins over the grouping. A board that isn't grouped doesn't
    // duplicate.
    duplication: () =>
      settings.canDuplicate ?? services.boardContext.getFirstGroupBy()?.oneGroupPerCard === false,

    disabledLists(drag, lists, report) {
      const source = drag.source.owner.getGroups()
      const isRefused = ({ owner }: CardDragList) => {
        // Written for refusing and accepting lists alike, so that an empty string clears the
        // reason left by an earlier drag.
        owner.place.refusal = refusalOf(owner.getGroups(), source, drag.item) ?? ''
        return !!owner.place.refusal
      }
      report(lists.filter(isRefused))
    },

    scrolls({ hovered }) {
      const list = settings.scrollsLists && hovered?.container.parentElement
      return [...(list ? [{ element: list, y: 50 }] : []), boardArea(settings)]
    },
    over: ({ hovered }) => hover(hovered?.owner),
    update(drag) {
      // What is sorted by something else has no place to choose.
      if (drag.target === drag.source && drag.target.owner.isSorted()) drag.cancel()
    },
    stop(drag) {
      // Comes before the early return, so that a cancelled drag leaves no list marked.
      hover()
      const { cancelled, index, isCopy, item, source, startIndex, target } = drag
      if (cancelled || !target || (target === source && index === startIndex)) return
      const drop = { card: item, from: source.owner.getGroups(), isCopy }
      // Its position is asked for when the list shows it.
      void showDrop({ ...drop, options: source.options, to: target.owner.getGroups(), index }, () =>
        target.owner.cardDropped({ ...drop, position: positionOf(drag) }),
      )
    },
  }
}
