import type { Activity } from '../../../src/services/records.ts'
import { db, type StoredCard } from '../../db.ts'
import { type Author, cardRef, record } from './journal.ts'
import { aliasOf, builtinStates } from './states.ts'

export const stateName = (card: StoredCard): string =>
  db.groups.get(aliasOf(card))?.title ?? builtinStates.find(({ id }) => id === card.state)!.label

/** What the journal says of a state that went by another name before. */
export const stateChange = (card: StoredCard, origin: string, target = stateName(card)) =>
  ({
    verb: 'UPDATE',
    message: '{actor} changed the state of {object} from {origin} to {target}',
    object: cardRef(card),
    origin,
    target,
  }) satisfies Partial<Activity>

/**
 * Runs a change that may finish cards or take them up again, as moving them does, and writes that down. Nobody is
 * notified of it: they hear of the change itself.
 */
export function recordingFinished(author: Author, cards: StoredCard[], change: () => void): void {
  const before = cards.map((card) => ({ card, finished: card.finished, name: stateName(card) }))
  change()
  for (const { card, finished, name } of before)
    if (card.finished !== finished) record(author, card, stateChange(card, name), [])
}
