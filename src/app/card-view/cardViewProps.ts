import type { Selector } from '@/app/common/selector'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'

export interface CardViewProps {
  card: Card
  /** The selection of the list that the card is from: Page Up and Page Down walk through it. */
  parentSelector?: Selector<Card> | null
  /** What ends with the card, where it isn't the page around. */
  screen?: Screen
  /** The card can go to the pane beside the board, or back to its window. */
  showDock?: boolean
  docked?: boolean
  showClose?: boolean
  /** Loads all that belongs to the card before it shows. */
  loadRelated?: boolean
  /** On the page of a card that was shared by link. */
  isShared?: boolean
}
