import { _n } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'
import { delay } from '@/store/delay'

/** The question doesn't wait longer than this for a slow server. */
const PATIENCE = 1500

/** Says how many other cards are deleted along with these: all that lie below them, whether they are loaded or not. */
export async function lossBelow(cards: readonly Card[]): Promise<string> {
  const { boardContext, cardStore } = services
  // What lies below the card that a link stands for stays.
  const parents = cards.filter((card) => !card.is_link && card.nb_children)
  // Only an open board holds all cards of its workspace.
  const loads = parents
    .filter(({ project_id }) => !boardContext.isActiveProject(project_id))
    .map((card) => cardStore.loader().loadDescendantsOf(card))
  if (loads.length) await Promise.race([Promise.allSettled(loads), delay(PATIENCE)])

  const lost = new Set<Card>()
  let unseen = 0
  for (const card of parents) {
    const below = cardStore.scopedByParent(card, undefined, true).query().toArray()
    for (const one of below) lost.add(one)
    unseen += Math.max(card.nb_children - below.length, 0)
  }
  for (const card of cards) lost.delete(card)
  const count = lost.size + unseen
  if (!count) return ''
  return _n('{count} sub-card will be deleted, too', '{count} sub-cards will be deleted, too', count)
}
