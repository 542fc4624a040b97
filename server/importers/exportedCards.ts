/*
 * Reads a JSON export and builds its cards anew below the top card of a project. The cards get new
 * ids, so a map from old ids to copies carries the tree over.
 */
import type { Card } from '../../src/services/records.ts'
import { recount } from '../cards/rules/counters.ts'
import type { Author } from '../cards/rules/journal.ts'
import { builtinStates, setState } from '../cards/rules/states.ts'
import { createCard } from '../cards/rules/create.ts'
import { archive } from '../cards/rules/changes.ts'
import { topCardOf } from '../cards/rules/tree.ts'
import type { StoredCard, StoredProject } from '../db.ts'
import { badRequest } from '../refusal.ts'

/** The cards of a file that was exported as JSON. */
export function readExportedCards(data: Buffer): Card[] {
  // Broken JSON, a value that is no list and a card without a title all end in the same refusal.
  // An empty list passes.
  try {
    const cards = JSON.parse(data.toString()) as Card[]
    if (cards.every(({ id, title }) => id && title.trim())) return cards
  } catch {
    // Told below.
  }
  throw badRequest('This file is no JSON export of a workspace')
}

/** Brings the cards back with their states, each below its parent. */
export function* importCards(project: StoredProject, cards: Card[], author: Author): Generator<void, void> {
  const top = topCardOf(project)
  const made = new Map<unknown, StoredCard>()
  // Shorter paths come first, so that a parent is made before its children look for it. A card
  // whose parent is not in the file goes below the top card.
  for (const card of cards.toSorted((a, b) => (a.path?.length ?? 0) - (b.path?.length ?? 0))) {
    yield
    const copy = createCard(made.get(card.parent_id) ?? top, { title: card.title }, author)
    made.set(card.id, copy)
    copy.board_created = !!card.board_created
    if (builtinStates.some(({ id }) => id === card.state)) setState(copy, card.state)
    if (card.is_archived) archive(copy)
  }
  recount()
}
