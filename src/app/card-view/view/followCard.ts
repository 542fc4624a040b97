import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { Card } from '@/services/records'

/** Why a card no longer is where it was when it was opened; nothing if it is. */
function whyGone(card: Card, before: Pick<Card, 'is_archived' | 'parent_id'>): string | undefined {
  if (!services.cardStore.exists(card.id)) return _('This card has been deleted')
  if (card.is_archived !== before.is_archived)
    return card.is_archived ? _('This card has been archived') : _('This card has been restored')
  if (card.parent_id !== before.parent_id) return _('This card has been moved to another board')
}

/**
 * Calls `leave` once the card has left the place from which it was opened. Whoever didn't do that is told why it closes.
 */
export function followCard(card: Card, screen: Screen, leave: () => void): void {
  const { cardStore, swalService } = services
  const { is_archived, parent_id, title } = card
  const off = cardStore.on(['updated', 'removed'], (changed) => {
    const reason = changed === card && whyGone(card, { is_archived, parent_id })
    if (!reason) return
    off()
    // What others do waits until nobody here writes the card.
    if (!cardStore.isLocked(card)) void swalService.info(title, reason)
    screen.nextUpdate(leave)
  })
  screen.whenEnded(off)
}
