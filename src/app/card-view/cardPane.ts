import { shallowReactive } from 'vue'
import type { CardViewProps } from './cardViewProps'

interface PaneCard extends CardViewProps {
  /** Tells one opening from the next. */
  key: number
  /** After a press on the board, the focus stays there. */
  takesFocus: boolean
  onDockToggle(): void
  onClose(preventLocationChange?: boolean): void
  onLoaded(): void
}

/** The place beside a board where a card can show, if the page has one, and what it shows. */
export const cardPane = shallowReactive({
  isThere: false,
  shown: undefined as PaneCard | undefined,
})
