import { parentShownBy, subCardChoices } from '@/app/card-view/tile/subCardChoices'
import type { Screen } from '@/app/screen'
import { useCardSource } from '../cardSource'

declare module '@/app/screen' {
  interface ScreenEvents {
    /** To all modes, from their menus. */
    maximizeAllCards: []
    minimizeAllCards: []
  }
}

/** Opens and closes the sub-cards of all cards of a mode: of those that have a tile now, and of those that get one later. */
export function useAllSubCards(screen: Screen, toggleChildrenKey?: string): void {
  const source = useCardSource()
  function show(isOpen: boolean): void {
    for (const card of source.cards.query()) {
      if (card.nb_children) {
        subCardChoices.write({ key: toggleChildrenKey, parent: parentShownBy(card) }, 'show-children', isOpen)
      }
    }
    screen.broadcast(isOpen ? 'showAllChildren' : 'hideAllChildren')
  }
  screen.on('maximizeAllCards', () => show(true))
  screen.on('minimizeAllCards', () => show(false))
}
