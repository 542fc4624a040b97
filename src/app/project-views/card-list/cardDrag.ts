import { ref } from 'vue'
import { DragScrollHelper, type DragList, type DragOptions, type DragState } from '@/app/common/drag'
import { screenSize } from '@/app/common/browser/screenSize'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'
import type { CardListOwner } from './cardListOwner'
import { getNewPosition } from './newPosition'
import { refusalOf } from './refusals'

type CardDrag = DragState<Card, CardListOwner>
type CardDragList = DragList<Card, CardListOwner>

export interface CardDragSettings {
  /** What scrolls when a card is carried to the edge of the board. */
  viewport: () => HTMLElement
  /** Whether a card can be in several of the lists. */
  canDuplicate: () => boolean
  /** One step towards the edge, on screens that show one column at a time. */
  turnPage?: (speed: { x: number }) => void
}

/** Cards that are being written stand still: another drop would overtake the first one. */
const dropsUnderWay = ref(0)
export const canDragCards = (): boolean => dropsUnderWay.value === 0

async function write(drop: Promise<void>): Promise<void> {
  dropsUnderWay.value++
  try {
    await drop
  } finally {
    dropsUnderWay.value--
  }
}

const lastPosition = (parentId: Card['parent_id']): number => {
  let last = 0
  for (const { position } of services.cardStore.query({ parent_id: parentId }))
    last = Math.max(last, position)
  return last
}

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

/** How cards are dragged on a board with lists side by side: one for all lists of the board. */
export function cardDragOptions(settings: CardDragSettings): DragOptions<Card, CardListOwner> {
  const board = new DragScrollHelper({ scrollable: 'body' })
  let list: DragScrollHelper | null = null
  let hovered: CardListOwner | undefined

  function hover(owner?: CardListOwner): void {
    if (hovered) hovered.place.isHovered = false
    if (owner) owner.place.isHovered = true
    hovered = owner
  }

  const geometry = ({ size, grab }: CardDrag) => ({ ...size, mousePosition: grab })

  function enter(drag: CardDrag): void {
    hover(drag.hovered?.owner)
    list?.reset()
    const scrollable = drag.hovered?.container.parentElement
    list = scrollable
      ? new DragScrollHelper({
          scrollable,
          tolerance: 'cursor',
          threshold: { top: 50, bottom: 50 },
          draggable: geometry(drag),
        })
      : null
  }

  return {
    group: 'cards',
    draggable: ':not(.archived):not(.locked):not(.sortable-disabled)',
    inset: { height: 1 },
    duplication: settings.canDuplicate,

    disabledLists(drag, lists, report) {
      const source = drag.source.owner.getGroups()
      const isRefused = ({ owner }: CardDragList) => {
        owner.place.refusal = refusalOf(owner, source, drag.item) ?? ''
        return !!owner.place.refusal
      }
      report(lists.filter(isRefused))
    },

    start(drag) {
      // Only the edges turn pages now.
      settings.viewport().style.scrollSnapType = 'none'
      const isPhone = screenSize.isXS()
      board.update('options', {
        scrollable: settings.viewport(),
        tolerance: isPhone ? 'cursor' : 'border',
        threshold: isPhone
          ? { left: 30, right: 30, top: 25, bottom: 25 }
          : { left: 60, right: 60, top: 40, bottom: 40 },
        scroll: isPhone ? settings.turnPage : undefined,
      })
      board.update('scrollable')
      board.update('draggable', geometry(drag))
      enter(drag)
    },
    over: enter,
    sort({ pointer: { x, y } }) {
      if (list?.updateScroll(x, y)) board.resetCacheSpeed()
      else if (board.updateScroll(x, y)) list?.resetCacheSpeed()
    },
    update(drag) {
      // What is sorted by something else has no place to choose.
      if (drag.target === drag.source && drag.target.owner.isSorted()) drag.cancel()
    },
    stop(drag) {
      settings.viewport().style.scrollSnapType = ''
      board.reset()
      list?.reset()
      list = null
      hover()
      const { cancelled, index, isCopy, item, source, startIndex, target } = drag
      if (cancelled || !target || (target === source && index === startIndex)) return
      const { owner } = target
      void write(owner.cardDropped(item, source.owner.getGroups(), positionOf(drag), isCopy))
    },
  }
}
