import { isDynamic, type DynamicGroup } from '@/app/card-groups/dynamicGroup'
import type { OnRefused } from '@/app/common/records/write'
import type { BoardGroupBy } from '@/app/project/board/BoardGroupBy'
import { services } from '@/app/registry'
import type { CardDrop, ListGroups } from '@/app/view-modes/cardEditing'
import type { Card, CardGroup } from '@/services/records'

export interface BoardDrop extends CardDrop {
  /** What the board is grouped by. */
  levels: readonly Pick<BoardGroupBy, 'oneGroupPerCard'>[]
  groups: ListGroups
}

/** A card goes from one group into another. None is where the cards are that have no group, or no further one. */
export interface Change {
  from: CardGroup | null
  to: CardGroup | null
  /** It has one group at a time there. */
  isAlone: boolean
}

const isOfValue = (group: CardGroup | null): group is DynamicGroup => !!group && isDynamic(group)

/** Asks the card, which the store may have let go with its board. */
const isIn = (card: Card, group: CardGroup): boolean =>
  isDynamic(group)
    ? !!group.getCardStore(true, true)?.match(card)
    : card.groups.some(({ id }) => id === group.id)

/** Whether a card is where a change brings it. */
export function isMade(card: Card, { from, to, isAlone }: Change): boolean {
  if (to) return isIn(card, to)
  if (!from) return true
  const hasOther = isAlone && card.groups.some(({ type_id }) => type_id === from.type_id)
  return !hasOther && !isIn(card, from)
}

export const reversed = ({ from, to, isAlone }: Change): Change => ({ from: to, to: from, isAlone })

/**
 * What changes, by requests, in their order: rules of columns look at the fields, so these come first. Of several values
 * or groups, a card leaves only the one that it is dragged from, and as a copy not even that.
 */
export function changesOf({ card, from, groups, levels, position, isCopy }: BoardDrop): Change[][] {
  const fields: Change[][] = []
  const moves: Change[][] = []
  const relocations: Change[] = []
  groups.forEach((to, index) => {
    const isAlone = levels.at(index)?.oneGroupPerCard ?? true
    const left = from[index]
    const stays = left?.id === to?.id
    const change = { from: isCopy && to && !isAlone ? null : left, to, isAlone }
    if (isOfValue(to ?? left)) {
      if (stays || (to && isIn(card, to))) return
      // Each of several values is written by itself: colleagues may change the others meanwhile.
      if (isAlone || !change.from || !to) fields.push([change])
      else fields.push([{ ...change, from: null }], [{ ...change, to: null }])
    } else if (stays && position == null) return
    else if (to && isAlone) relocations.push(change)
    else moves.push([change])
  })
  return [...fields, ...(relocations.length ? [relocations] : []), ...moves]
}

/** Asks the server for changes that one request makes. */
export function writeChanges(
  card: Card,
  changes: readonly Change[],
  position: number | undefined,
  ...ended: [done: () => void, failed: OnRefused]
): void {
  const { cardActions } = services
  const [{ from, to, isAlone }] = changes
  if (isOfValue(to)) return to.handleCardEnter(card, true, ...ended)
  if (isOfValue(from)) return from.handleCardLeave(card, ...ended)
  if (to && isAlone) {
    const groups = changes.flatMap((change) => change.to ?? [])
    return cardActions.relocate(card, groups, position, ...ended)
  }
  if (to && from && from.id !== to.id) return cardActions.switchGroup(card, from, to, position, ...ended)
  if (to) return cardActions.addToGroup(card, to, position, ...ended)
  if (!from) return cardActions.moveInUngrouped(card, position!, ...ended)
  const hasOthers = card.groups.some(({ id, type_id }) => type_id === from.type_id && id !== from.id)
  if (hasOthers) return cardActions.removeFromGroup(card, from, ...ended)
  cardActions.removeFromGroupType(card, { id: from.type_id! }, position, ...ended)
}
