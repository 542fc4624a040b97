import { shallowReactive } from 'vue'
import type { CardDrop, ListGroups } from '../cardEditing'

/** What a list shows while a card is being dragged. */
export interface DropPlace {
  /** The card hangs over the list. */
  isHovered: boolean
  /** Why the list doesn't take it. */
  refusal: string
}

export const makeDropPlace = (): DropPlace => shallowReactive({ isHovered: false, refusal: '' })

/** Whoever shows a list of cards, as dragging knows it. */
export interface CardListOwner {
  getGroups: () => ListGroups
  /** By something else than the user's own hand. */
  isSorted: () => boolean
  place: DropPlace
  /** Writes the drop. The promise settles when the server has answered, with whatever answer. */
  cardDropped: (drop: CardDrop) => Promise<void>
}
