import type { NewCards } from '../cardEditing'

export interface CardCreatorParams {
  /** Names the place of the new cards, so that an unfinished title comes back there. */
  name?: string
  filtered?: boolean
  onCardCreate: (cards: NewCards) => void
  onLinkCreate: () => void
}
