import { promised } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'
import { changesOf, isMade, reversed, writeChanges, type BoardDrop, type Change } from './dropChanges'

/**
 * Writes a drop by one request after the other: those that wait for the same lock go together, and may overtake each
 * other. When the server refuses one, the card goes back from where it was dropped to where it came from. Whoever has
 * moved it on meanwhile has the last word.
 */
export async function dropCard(drop: BoardDrop): Promise<void> {
  const { card, position } = drop
  const places = card.groups.map(({ id, position }) => ({ id, position }))
  const made: Change[] = []
  const all = changesOf(drop)
  const isAhead = (change: Change) => isMade(card, reversed(change))
  // Who has moved the card while it was in the hand is overruled by the drop.
  const ahead = all.flat().filter(isAhead)
  for (const changes of all) {
    const isOverruled = changes.some((change) => ahead.includes(change) && !isAhead(change))
    if (isOverruled) continue
    if (!(await isTaken(card, changes, position))) return takeBack()
    made.push(...changes)
  }

  async function takeBack(): Promise<void> {
    const found = made.length && (await services.cardWriter.find(card).catch(() => null))
    if (!found) return
    // What colleagues have changed meanwhile stays.
    for (const change of made.toReversed().filter((change) => isMade(found, change))) {
      const back = reversed(change)
      await isTaken(card, [back], places.find(({ id }) => id === back.to?.id)?.position)
    }
  }
}

/** The user has heard of a refusal. */
const isTaken = (card: Card, changes: Change[], position?: number): Promise<boolean> =>
  promised((done, failed) =>
    writeChanges(card, changes, position, done, (failure) => {
      // Nothing was typed.
      if (failure) failure.isTextless = true
      failed(failure)
    }),
  ).then(
    () => true,
    () => false,
  )
