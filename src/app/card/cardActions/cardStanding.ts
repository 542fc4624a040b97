import type { Card } from '@/services/records'
import type { CardStore } from '../store/cardStore'

type Standing = Pick<Card, 'parent_id' | 'groups' | 'is_archived'>

/** Whether a card is on the same board and in the same groups, at whatever places. */
export const hasSameStanding = (card: Card, { parent_id, groups, is_archived }: Standing): boolean =>
  card.parent_id === parent_id &&
  card.is_archived === is_archived &&
  card.groups.length === groups.length &&
  card.groups.every((held) => groups.some(({ id }) => id === held.id))

/**
 * Whether a card has been moved from one standing to another. An automation, or somebody else, may have brought it into
 * further groups, or out of some.
 */
export function hasMoved(from: Card, to: Card, card: Card, withPlaces: boolean): boolean {
  const isIn = (one: Card, id: unknown) => one.groups.some((held) => held.id === id)
  const isEntered = (wanted: Card['groups'][number]) => {
    const held = card.groups.find(({ id }) => id === wanted.id)
    return held ? !withPlaces || held.position === wanted.position : isIn(from, wanted.id)
  }
  return (
    card.parent_id === to.parent_id &&
    card.is_archived === to.is_archived &&
    (!withPlaces || card.position === to.position) &&
    to.groups.every(isEntered) &&
    from.groups.every(({ id }) => isIn(to, id) || !isIn(card, id))
  )
}

/**
 * Puts a card into these groups, at these places, and out of all others. The cards around it close up and make room,
 * and the groups and the parent count anew.
 */
export function standAs(cardStore: CardStore, card: Card, standing: Standing): void {
  const { parent_id, groups, is_archived } = standing
  const moves = card.is_archived !== is_archived || card.parent_id !== parent_id
  const stays = ({ id, position }: { id: unknown; position: number }) =>
    !moves && groups.some((wanted) => wanted.id === id && wanted.position === position)
  const kept = card.groups.filter(stays)
  if (!moves && kept.length === groups.length && kept.length === card.groups.length) return
  cardStore.transaction(() => {
    cardStore.update(card, { groups: kept, parent_id })
    const entered = groups.filter(({ id }) => !kept.some((membership) => membership.id === id))
    if (!is_archived) for (const group of entered) cardStore.reorderGroup(card, group, group.position)
    cardStore.update(card, { groups, is_archived })
  })
}

/** What puts a card back to where it stands now, after changes that the server has refused. */
export function rememberStanding(cardStore: CardStore, card: Card): () => void {
  const { parent_id, is_archived, is_pinned } = card
  const groups = card.groups.map((membership) => ({ ...membership }))
  return () =>
    cardStore.transaction(() => {
      standAs(cardStore, card, { parent_id, groups, is_archived })
      cardStore.update(card, { is_pinned })
    })
}
