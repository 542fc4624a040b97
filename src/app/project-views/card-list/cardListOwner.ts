import { shallowReactive } from 'vue'
import type { Card, Project } from '@/services/records'
import type { ListGroups } from '../groups/groupUtils'

/** Why a list takes no card that is being dragged; `isShown` while the card hangs over it. */
export interface Refusal {
  message: string
  isShown: boolean
}

export const noRefusal = (): Refusal => shallowReactive({ message: '', isShown: false })

/** Whoever shows a list of cards, as dragging knows it. */
export interface CardListOwner {
  /** Its rights decide. */
  project: Project
  getGroups: () => ListGroups
  /** By something else than the user's own hand. */
  isSorted: () => boolean
  refusal: Refusal
  /** Writes the drop. The promise settles when the server has answered, with whatever answer. */
  cardDropped: (
    card: Card,
    source: ListGroups,
    position: number | undefined,
    isCopy: boolean,
  ) => Promise<void>
}
