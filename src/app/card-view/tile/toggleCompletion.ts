/*
 * Handles one click on a card's checkbox. A menu left open by an earlier click is closed;
 * otherwise the card's states are loaded if need be, and their number decides between a plain
 * toggle, setting the one state, and a menu.
 */
import type { Drop } from '@/app/common/drops'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'
import type { TileView } from './tileView'

/**
 * Keyed by the checkbox, so that the next click finds its menu; being weak, the map doesn't keep
 * removed elements alive.
 */
const menus = new WeakMap<Element, Drop>()

/** For the checkbox of a card: ticks the card off, or asks how when several groups stand for that. */
export async function toggleCompletion(
  card: Card,
  checkbox: HTMLElement,
  view: TileView,
  screen: Screen,
): Promise<void> {
  const { cardActions, cardStateStore, connectivity, menuDropdown } = services
  const menu = menus.get(checkbox)
  if (menu?.element) return menuDropdown.close(menu)
  if (connectivity.offline) return

  if (!view.isCardInActiveProject(card)) {
    try {
      // Cards outside the active project may lack their states here. If loading fails, the click
      // changes nothing.
      await cardStateStore.loader().loadAvailableForCard(card)
    } catch {
      return
    }
  }
  const target = card.finished ? 'waiting' : 'completed'
  const aliases = cardStateStore.getAvailableAliasesForCard(card, target)
  if (!aliases.length) cardActions.toggleMarkAsCompleted(card)
  else if (aliases.length === 1) cardActions.setState(card, aliases[0])
  else if (!screen.ended) {
    const states = services.statesMenuFactory.get(card, { filters: target })
    Object.assign((states.options ??= {}), { title: _('Mark this card as...') })
    menus.set(checkbox, menuDropdown.open(checkbox, states, screen))
  }
}
