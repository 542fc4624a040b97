import { write, type Write } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { CardGroup, Id } from '@/services/records'

/** Groups are reached through a card: their board or, for those of a team, any board where they are used. */
export function boardOf({ scope, parent_id, type_id }: Pick<CardGroup, 'type_id'> & Partial<CardGroup>): Id {
  if (scope !== 'org' && parent_id != null) return parent_id
  const { boardContext, cardGroupTypeStore, projectStore } = services
  if (boardContext.isActive()) return boardContext.getBoard().id
  const usedBy = cardGroupTypeStore.tryGet(type_id)?.used_by ?? []
  const project = usedBy.map((id) => projectStore.tryGet(id)).find((held) => held !== null)
  if (!project) throw new Error('No workspace is known that uses this group')
  return project.top_level_card.id
}

export const addressOf = (group: CardGroup) => ({ card_id: boardOf(group), group_id: group.id })

interface GroupWrite<Answer> extends Pick<Write<Answer>, 'send' | 'lookUp' | 'alert'> {
  /** Left out when the group has gone meanwhile. */
  save: (answer: Answer) => void
}

/** A write of a group, or of what belongs to one. Screens redraw once. */
export function writeGroup<Answer>(group: CardGroup, { save, ...steps }: GroupWrite<Answer>): Promise<void> {
  const { cardGroupStore } = services
  return write({
    ...steps,
    replaces: group,
    save(answer: Answer) {
      if (cardGroupStore.exists(group.id)) cardGroupStore.transaction(() => save(answer))
    },
  })
}
