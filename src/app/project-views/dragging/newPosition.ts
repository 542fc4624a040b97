import type { Card, CardGroup } from '@/services/records'

export interface DroppedCard {
  card: Card
  /** The list as it is after the drop, with the card at `index`. */
  cards: readonly Card[]
  index: number
  /** Where the card was, if it comes from the same list. */
  startIndex?: number
  /** Lists without a group are ordered by the place in the workspace, groups by the place among their cards. */
  group?: Pick<CardGroup, 'id'> | null
  /** A filter may hide cards. Those don't count as neighbours. */
  isShown?: (card: Card) => boolean
  /** The last place that a card of this board has in the workspace. */
  lastPosition: (parentId: Card['parent_id']) => number
}

const membership = (card: Card, group: Pick<CardGroup, 'id'>) =>
  card.groups.find(({ id }) => id === group.id)?.position

/**
 * The position that puts a dropped card where it was let go, between the cards that the user sees. None when the place
 * says nothing about the order.
 */
export function getNewPosition(drop: DroppedCard): number | undefined {
  const { card, cards, index, startIndex, group, isShown = () => true, lastPosition } = drop
  const isSameList = startIndex !== undefined
  if (cards.length <= 1 || startIndex === index) return undefined

  const isNeighbour = (other: Card) => other.id !== card.id && isShown(other) && !(group && other.is_archived)
  const before = cards.slice(0, index).findLast(isNeighbour)
  const after = cards.slice(index + 1).find(isNeighbour)
  // Cards between the old and the new place move up, so a card that went down takes the place of the one before it.
  const isDown = isSameList && startIndex < index
  const nearest = isDown ? before : after
  const reference = nearest ?? (isDown ? after : before)
  if (!reference) return group ? 0 : card.position
  let shift = nearest ? 0 : isDown ? -1 : 1

  const placeOf = (one: Card) => (group ? membership(one, group) : one.position)
  const [own, other] = [placeOf(card), placeOf(reference)]
  if (other === undefined) return undefined
  if (isSameList && nearest && own !== undefined) {
    if (own > other && isDown) shift = 1
    else if (own < other && !isDown) shift = -1
  }
  if (group) return Math.max(other + shift, 0)
  if (isSameList) return Math.max(other + shift, 1)

  // The card leaves its place in the workspace: if that was before the reference, everything there moves up by one.
  const position = other + shift - (card.position > other ? 0 : 1)
  const isLast = index >= cards.length - 1
  const capped = isLast ? Math.min(position, Math.max(lastPosition(reference.parent_id), 1)) : position
  return Math.max(capped, 1)
}
