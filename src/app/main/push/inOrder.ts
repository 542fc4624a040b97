import type { Card, CardGroup, Id } from '@/services/records'

/** Whether the positions are all from the first on, each once. */
export function isInOrder(line: readonly { position: number }[], first: number): boolean {
  const positions = new Set(line.map(({ position }) => position))
  return line.every((_, index) => positions.has(first + index))
}

/** Of the cards of one board, those in groups whose places are not in order. */
export function misplaced(cards: readonly Card[]): Card[] {
  const lines = new Map<Id, { card: Card; position: number }[]>()
  for (const card of cards) {
    for (const { id, position } of card.groups) {
      const line = lines.get(id)
      if (line) line.push({ card, position })
      else lines.set(id, [{ card, position }])
    }
  }
  return [...lines.values()]
    .filter((line) => !isInOrder(line, 0))
    .flatMap((line) => line.map(({ card }) => card))
}

/** Cards that share their place in the order of the workspace. */
export function tied(cards: Iterable<Card>): Card[] {
  const places = new Map<number, Card[]>()
  for (const card of cards) {
    const sharing = places.get(card.position)
    if (sharing) sharing.push(card)
    else places.set(card.position, [card])
  }
  return [...places.values()].filter(({ length }) => length > 1).flat()
}

export const isCounted = (cards: readonly Card[], count: number, finished: number): boolean =>
  cards.length === count && cards.filter((card) => card.finished).length === finished

/** The groups whose counters are not those of their members among the cards. */
export function miscounted(groups: readonly CardGroup[], cards: readonly Card[]): CardGroup[] {
  const members = new Map(groups.map(({ id }) => [id, [] as Card[]]))
  for (const card of cards) for (const { id } of card.groups) members.get(id)?.push(card)
  return groups.filter((group) => !isCounted(members.get(group.id)!, group.nb_cards, group.nb_finished_cards))
}
