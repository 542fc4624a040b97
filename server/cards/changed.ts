import type { Card } from '../../src/services/records.ts'
import type { Call } from '../call.ts'
import type { StoredCard } from '../db.ts'
import { cardAnswer } from './answers.ts'
import { linksTo, settle } from './rules/changes.ts'
import { announce, type Author } from './rules/journal.ts'
import { sourceOf } from './rules/tree.ts'

/** Tells of a change everywhere where the card shows: on its own board and, through links, on others. */
export function announceChange(author: Author, card: StoredCard, ...what: unknown[]): void {
  const source = sourceOf(card)
  for (const shown of new Set([card, source, ...linksTo(source)]))
    announce(author, 'card_updated', shown, ...what)
}

/** Ends the edit of a card: counters, the others, and the whole card as the answer. */
export function changed(call: Call, card: StoredCard, ...what: unknown[]): Card {
  settle(card)
  announceChange(call, card, ...what)
  return cardAnswer(card, call.user)
}
