/*
 * Makes the click handler for a card's checkbox, which keeps its open menu between clicks. A
 * second click closes that menu; any other click sets the state, toggles the card or opens a menu,
 * depending on how many states fit.
 */
import type { Drop } from '@/app/common/drops'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'
import { neighbours } from './neighbours'
import type { TileView } from './tileView'

/** The checkbox of a card: ticks it off, or asks how when several groups stand for that. */
export function useCompletion(props: { card: Card }, view: TileView, screen: Screen) {
  let menu: Drop | undefined

  return async function toggleCompletion(event: MouseEvent): Promise<void> {
    // Read before the first `await`: the browser clears `currentTarget` once the event has been
    // dispatched, and the menu needs the element later.
    const checkbox = event.currentTarget as HTMLElement
    const { menuDropdown, cardActions, cardStateStore, connectivity } = services
    if (menu?.element) return menuDropdown.close(menu)
    if (!connectivity.connected) return

    // Held from here on, so that the states loaded and the change made concern the same card even
    // if the props change meanwhile.
    const { card } = props
    if (!view.isCardInActiveProject(card)) {
      try {
        await cardStateStore.loader().loadAvailableForCard(card)
      } catch {
        return
      }
    }
    // A finished card goes back to "waiting", an unfinished one to "completed".
    const target = card.finished ? 'waiting' : 'completed'
    const aliases = cardStateStore.getAvailableAliasesForCard(card, target)
    if (aliases.length === 1) cardActions.setState(card, aliases[0])
    else if (!aliases.length) cardActions.toggleMarkAsCompleted(card)
    else if (!screen.ended) {
      // Reached with two or more states, and only if the screen did not end during the loading.
      const states = neighbours.statesMenuFactory.get(card, { withGroupStates: true, filters: target })
      Object.assign((states.options ??= {}), { title: _('Mark this card as...') })
      menu = menuDropdown.open(checkbox, states, screen)
    }
  }
}
