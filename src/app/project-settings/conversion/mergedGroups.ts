import type { CardGroup, Id } from '@/services/records'

export type ConvertScopeMode = 'deleteEmpty' | 'deleteAll' | ''
export type GroupStatus = 'deleted' | 'merged' | 'added' | 'untouched'

/** All groups of one title in a context, under the one that stands for them. */
export interface MergedGroup {
  group: CardGroup
  others: CardGroup[]
  isOfTopBoard: boolean
  hasCards: boolean
}

/** `occupied` names the groups in which a card is known to be, archived ones too. */
export function mergeGroups(
  groups: readonly CardGroup[],
  topCardId: Id,
  occupied: ReadonlySet<Id>,
): MergedGroup[] {
  const isTop = ({ parent_id }: CardGroup) => !parent_id || parent_id === topCardId
  const ordered = groups.toSorted((a, b) => Number(isTop(b)) - Number(isTop(a)) || a.position - b.position)
  const merged: MergedGroup[] = []
  for (const group of ordered) {
    const hasCards = group.nb_cards > 0 || occupied.has(group.id)
    // Namesakes on the top board stay apart: "Delete all" is about sub-boards.
    const same = isTop(group) ? undefined : merged.find((entry) => entry.group.title === group.title)
    if (same) {
      same.others.push(group)
      same.hasCards ||= hasCards
    } else merged.push({ group, others: [], isOfTopBoard: isTop(group), hasCards })
  }
  return merged
}

export function statusOf(
  { others, isOfTopBoard, hasCards }: MergedGroup,
  mode: ConvertScopeMode,
): GroupStatus {
  if (mode === 'deleteAll') return isOfTopBoard ? 'untouched' : 'deleted'
  if (mode === 'deleteEmpty' && !isOfTopBoard && !hasCards) return 'deleted'
  if (others.length) return 'merged'
  return isOfTopBoard ? 'untouched' : 'added'
}

export const groupsToDelete = (merged: readonly MergedGroup[], mode: ConvertScopeMode): Id[] =>
  merged
    .flatMap((entry) => {
      if (statusOf(entry, mode) === 'deleted') return [entry.group, ...entry.others]
      return mode === 'deleteAll' ? entry.others : []
    })
    .map(({ id }) => id)
