import type { CardState, CardStateId } from '../../../src/services/records.ts'
import { db, now, type StoredCard, type StoredGroup } from '../../db.ts'
import { badRequest } from '../../refusal.ts'
import { sourceOf } from './tree.ts'

export const builtinStates: (CardState & { id: CardStateId })[] = [
  { id: 'undecided', label: 'Undecided', icon: null, finished: false },
  { id: 'dropped', label: 'Dropped', icon: 'times', finished: true },
  { id: 'accepted', label: 'Accepted', icon: null, finished: false },
  { id: 'in_progress', label: 'In Progress', icon: 'play', finished: false },
  { id: 'waiting', label: 'Waiting', icon: 'pause', finished: false },
  { id: 'completed', label: 'Completed', icon: 'check-square-o', finished: true },
  { id: 'closed', label: 'Closed', icon: null, finished: true },
]

export function readState(id: unknown): CardState & { id: CardStateId } {
  const state = builtinStates.find((builtin) => builtin.id === id)
  if (!state) throw badRequest('There is no such state')
  return state
}

/** The state that a group stands for, under the group's name. */
export function aliasState(group: StoredGroup): CardState | null {
  if (!group.card_state || group.is_archived) return null
  const { icon, finished } = readState(group.card_state)
  return {
    id: group.id,
    parent_id: group.parent_id,
    alias: group.card_state,
    label: group.title,
    icon: group.icon || icon,
    finished,
  }
}

/** A mirror has the state of the card that it shows: they change together. */
export function setState(card: StoredCard, id: CardStateId): void {
  const { finished } = readState(id)
  for (const changed of new Set([card, sourceOf(card)])) {
    if (id === 'in_progress') changed.started_at ??= now()
    if (finished !== changed.finished) changed.finished_at = finished ? now() : null
    changed.state = id
    changed.finished = finished
  }
}

/** The group whose name the card's state goes by: the one chosen, as long as it fits, else the first that does. */
export function aliasOf(card: StoredCard): number | null {
  const fitting = card.groups
    .map(({ id }) => db.groups.get(id))
    .filter((group) => group && !group.is_archived && group.card_state === card.state)
  return (fitting.find((group) => group!.id === card.state_alias_id) ?? fitting[0])?.id ?? null
}
