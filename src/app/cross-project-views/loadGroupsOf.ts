import { keepTrying } from '@/app/common/records/tryLater'
import { services } from '@/app/registry'
import type { Card, Id } from '@/services/records'

/**
 * Groups come with their workspace's board. Without them a found card has no labels, and once it is open all its
 * groups look archived. Never fails: the cards are worth showing all the same.
 */
export async function loadGroupsOf(cards: readonly Card[]): Promise<void> {
  const { cardGroupStore, projectStore } = services
  const boardIds = new Set<Id>()
  for (const { groups, project_id } of cards) {
    for (const { id, parent_id } of groups) {
      if (cardGroupStore.exists(id)) continue
      const boardId = parent_id ?? projectStore.tryGet(project_id)?.top_level_card.id
      if (boardId) boardIds.add(boardId)
    }
  }
  const load = (id: Id) => keepTrying(() => cardGroupStore.loader().loadAllAvailableForCard({ id }))
  await Promise.all([...boardIds].map(load))
}
