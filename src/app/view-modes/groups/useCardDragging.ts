import { computed } from 'vue'
import type { CardDragSettings } from '../cardEditing'
import { useCardSource } from '../cardSource'

/** How cards are dragged among the lists of a view with that many levels, if its source has any dragging. */
export function useCardDragging(levels: number, settings: CardDragSettings) {
  const { edit } = useCardSource()
  return edit && { options: edit.cardDrag(settings), isOpen: computed(() => edit.canDragCards(levels)) }
}

export type CardDragging = ReturnType<typeof useCardDragging>
