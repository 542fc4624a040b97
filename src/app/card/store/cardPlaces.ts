import { positionAfterMove } from '@/app/common/records/positions'
import type { Card, CardGroup, CardGroupMembership, Id } from '@/services/records'
import { CardRecords } from './cardRecords'

/** A group, or a membership of it. */
export type GroupRef = Pick<CardGroup, 'id'>

type Position = number | null | undefined

function membershipIn({ id, type_id, scope, title, ...group }: CardGroup, position: number) {
  const home =
    'parent_id' in group ? { parent_id: group.parent_id } : { owner: group.owner && { ...group.owner } }
  return { id, type_id, scope, title, position, ...home }
}

/**
 * Two orders of cards: `position` is a card's place in its whole workspace, that of a membership the place among the
 * cards of one parent in a group.
 */
export class CardPlaces extends CardRecords {
  /** Gives a card another place in its workspace; the cards between the old and the new one shift. */
  reorderCards(card: Card | null | undefined, newPosition: number, oldPosition: Position): void {
    if (!card || newPosition === oldPosition) return
    this.root.stirred.places.add(newPosition).add(oldPosition ?? card.position)
    this.transaction(() => {
      if (card.position !== newPosition) this.update(card, { position: newPosition })
      for (const other of this.data.lookUp('project_id', card.project_id) ?? []) {
        if (other.id === card.id) continue
        const position = positionAfterMove(other.position, oldPosition, newPosition)
        if (position === other.position) continue
        other.position = position
        this.announce(other)
      }
    })
  }

  /** Shifts the others in a group for a card that enters it at `position`, leaves `currentPosition`, or both. */
  reorderGroup(
    card: Card,
    group: GroupRef | null | undefined,
    position?: Position,
    currentPosition?: Position,
  ): void {
    if (!group) return
    this.root.stirred.groups.add(group.id)
    this.transaction(() => {
      for (const other of this.data.lookUp('parent_id', card.parent_id) ?? []) {
        if (other.id === card.id || other.is_archived) continue
        for (const membership of other.groups) {
          if (membership.id !== group.id) continue
          const shifted = positionAfterMove(membership.position, currentPosition, position)
          if (shifted === membership.position) continue
          membership.position = shifted
          this.announce(other)
        }
      }
    })
  }

  /** Makes room for a card that was created elsewhere and came with its places. */
  reorderGroupsAfterCreation(card: Card): void {
    this.transaction(() => {
      for (const membership of card.groups) this.reorderGroup(card, membership, membership.position)
    })
  }

  /**
   * Puts a card into a group, at its end if no position is given, and out of the other groups of the type unless
   * `removeFromCurrents` is false. A card that is there already stays as it is, or is only stored once more.
   */
  relocate(
    card: Card,
    group: CardGroup,
    position?: number | null,
    ignoreSameCurrentPosition = false,
    removeFromCurrents = true,
  ): void {
    const current = card.groups.find(({ id }) => id === group.id)
    if (current?.position === position && current && !ignoreSameCurrentPosition) return
    this.transaction(() => {
      if (position != null) this.reorderGroup(card, group, position, current?.position)
      const place = position ?? group.nb_cards
      if (current) {
        const moved = { ...current, position: place }
        this.update(card, { groups: card.groups.map((held) => (held === current ? moved : held)) })
      } else {
        const kept = removeFromCurrents
          ? card.groups.filter(({ type_id }) => type_id !== group.type_id)
          : card.groups
        this.update(card, { groups: [...kept, membershipIn(group, place)] })
      }
    })
  }

  /** The card keeps its other groups of the same type. */
  addToGroup(card: Card, group: CardGroup, position?: number | null): void {
    this.relocate(card, group, position, false, false)
  }

  removeFromGroup(card: Card, group: GroupRef): void {
    this.leaveGroups([card], ({ id }) => id === group.id)
  }

  switchGroup(card: Card, oldGroup: GroupRef, newGroup: CardGroup, position?: number | null): void {
    this.transaction(() => {
      this.removeFromGroup(card, oldGroup)
      this.addToGroup(card, newGroup, position)
    })
  }

  removeCardFromGroupType(card: Card, groupType: { id: Id }): void {
    this.leaveGroups([card], ({ type_id }) => type_id === groupType.id)
  }

  /** Ends memberships of many cards at once. */
  protected leaveGroups(cards: Card[], isLeft: (membership: CardGroupMembership) => boolean): void {
    this.updateMany(
      cards.filter(({ groups }) => groups.some(isLeft)),
      { groups: (groups) => groups.filter((membership) => !isLeft(membership)) },
    )
  }
}
