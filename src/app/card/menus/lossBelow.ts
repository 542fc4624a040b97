import { _n } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'

/** Says how many other cards are deleted along with these: all that lie below them, whether they are loaded or not. */
export function lossBelow(cards: readonly Card[]): string {
  const lost = new Set<Card>()
  let unseen = 0
  for (const card of cards) {
    // What lies below the card that a link stands for stays.
    if (card.is_link || !card.nb_children) continue
    const below = services.cardStore.scopedByParent(card, undefined, true).query().toArray()
    for (const one of below) lost.add(one)
    unseen += Math.max(card.nb_children - below.length, 0)
  }
  for (const card of cards) lost.delete(card)
  const count = lost.size + unseen
  if (!count) return ''
  return _n('{count} sub-card will be deleted, too', '{count} sub-cards will be deleted, too', count)
}
