import type { Card, Project } from '@/services/records'

export interface CardActionsMenuOptions {
  hideOpenModal?: boolean
  /** Opens the card by its id, for cards that the store may not hold. */
  modalLoad?: boolean
  /** Offers the fields and the card type, where they are not at hand otherwise. */
  editable?: boolean
  hideGroupTypes?: boolean
  showPrint?: boolean
  hideShareableLink?: boolean
  hideMakeReccuring?: boolean
  hideRequest?: boolean
  /** Learns of cards that the menu makes, so that its filter takes them in. */
  context?: { refreshFilterAfterCardChange?(card: Card): void }
}

/** What each section of a card's menu is made from. */
export interface CardMenu {
  card: Card
  project: Project
  options: CardActionsMenuOptions
  /** Itself, or with a card above it. */
  isArchived: boolean
  /** Neither archived nor the main card of its workspace. */
  isInUse: boolean
}

/** An item that needs the server. */
export const onlineItem = (label: string, icon: string | null, action?: () => unknown) => ({
  label,
  icon: icon ?? undefined,
  action: action && (() => void action()),
  offline: false,
})
