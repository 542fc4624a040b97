import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'

/** One pass for all parents: each of them would look at every card. */
export function cardsByParent(withArchived: boolean): Map<Card['parent_id'], Card[]> {
  const byParent = new Map<Card['parent_id'], Card[]>()
  for (const card of live(services.cardStore).query()) {
    if (card.is_template || (card.is_archived && !withArchived)) continue
    if (!byParent.has(card.parent_id)) byParent.set(card.parent_id, [])
    byParent.get(card.parent_id)!.push(card)
  }
  return byParent
}
