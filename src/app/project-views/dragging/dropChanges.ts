import { isDynamic, type DynamicGroup } from '@/app/card-groups/dynamicGroup'
import type { OnRefused } from '@/app/common/records/write'
import type { BoardGroupBy } from '@/app/project/board/BoardGroupBy'
import { services } from '@/app/registry'
import type { CardDrop, ListGroups } from '@/app/view-modes/cardEditing'
import type { Card, CardGroup, FieldValue } from '@/services/records'

export interface BoardDrop extends CardDrop {
  /** What the board was grouped by. */
  levels: readonly Pick<BoardGroupBy, 'getGroupType' | 'oneGroupPerCard'>[]
  groups: ListGroups
}

/** A request that is not sent yet. */
export type Write = (done: () => void, failed: OnRefused) => void

const isStored = (group: CardGroup | null): group is CardGroup => !!group && !isDynamic(group)
const isOfValue = (group: CardGroup | null): group is DynamicGroup => !!group && isDynamic(group)

const holds = (group: CardGroup, card: Card): boolean =>
  isDynamic(group)
    ? !!group.getCardStore(true, true)?.exists(card.id)
    : card.groups.some(({ id }) => id === group.id)

/** For each card, the last drop that the server has refused. */
export const refused = new WeakMap<Card, BoardDrop>()

/** A card may be lifted again before the server refuses it that place: then it comes from where it was before. */
export function originOf({ card, from }: BoardDrop): ListGroups {
  const last = refused.get(card)
  return from.map((group, level) => {
    const former = last?.from[level]
    const isRefused = group?.id === last?.groups[level]?.id && !(group && holds(group, card))
    return isRefused && former && holds(former, card) ? former : group
  })
}

/**
 * What changes at each level, as the card stands now. Of several values or groups it leaves only the one that it was
 * dragged from; where it has one at a time, the new one takes the place of the old one.
 */
function changesOf(drop: BoardDrop) {
  const { levels, groups, card, position, isCopy } = drop
  const from = originOf(drop)
  const isIn = (group: CardGroup) => (position == null || isDynamic(group)) && holds(group, card)
  return groups.map((group, index) => {
    const level = levels.at(index)
    const isAlone = level?.oneGroupPerCard ?? true
    const type = level?.getGroupType(true)
    const stays = group && (isAlone || isCopy || from[index]?.id === group.id)
    const left = stays ? null : from[index]
    const hasOthers = card.groups.some(({ id, type_id }) => type_id === type?.id && id !== left?.id)
    return {
      entered: group && !isIn(group) ? group : null,
      left,
      isAlone,
      /** The type of which it is in no group any more. */
      leftType: isStored(left) && !group && !hasOthers ? type : null,
      /** Among cards without a group, the place in the workspace counts. */
      isPlaced: !group && !isOfValue(left) && !(left && hasOthers),
    }
  })
}

/** Shows what the fields with these ids are going to say, and answers how to take that back. */
export function showFields(card: Card, ids: unknown[], entries: readonly FieldValue[]): () => void {
  const isShown = ({ id }: FieldValue) => ids.includes(id)
  const show = (some: readonly FieldValue[]) =>
    void services.cardStore.update(card, {
      attributes: (held) => [...held.filter((entry) => !isShown(entry)), ...some.filter(isShown)],
    })
  const before = card.attributes
  show(entries)
  return () => show(before)
}

/** The fields by whose values the card is moved. */
export const fieldsOf = ({ from, groups }: BoardDrop): unknown[] =>
  [...from, ...groups].filter(isOfValue).map((group) => group.attribute_id)

/** Shows a card where it is dropped, and answers how to take that back. */
export function showDrop(drop: BoardDrop): () => void {
  const { cardStore, cardWriter } = services
  const { card, position } = drop
  const changes = changesOf(drop)
  const former = card.position

  const shown = { attributes: card.attributes.map((entry) => ({ ...entry })) }
  for (const { entered, left } of changes) {
    if (isOfValue(entered)) entered.showCard(shown, true)
    if (isOfValue(left)) left.showCard(shown, false)
  }
  const hideFields = showFields(card, fieldsOf(drop), shown.attributes)
  const isMoved = changes.some(({ entered, left }) => isStored(entered) || isStored(left))
  const moveBack = isMoved
    ? cardWriter.changeStanding(card, () => {
        for (const { entered, left, isAlone } of changes) {
          if (isStored(entered)) cardStore.relocate(card, entered, position, false, isAlone)
          if (isStored(left)) cardStore.removeFromGroup(card, left)
        }
      })
    : () => {}
  const isPlaced = position != null && changes.some((change) => change.isPlaced)
  if (isPlaced) cardStore.reorderCards(card, position, former)
  return () => {
    if (isPlaced) cardStore.reorderCards(card, former, card.position)
    moveBack()
    hideFields()
  }
}

/** What the server is asked for, one after the other. Rules of columns look at the fields, so these come first. */
export function writesOf(drop: BoardDrop): Write[] {
  const { cardActions } = services
  const { card, position } = drop
  const fields: Write[] = []
  const moves: Write[] = []
  const relocated: CardGroup[] = []
  const changes = changesOf(drop)

  for (const { entered, left, isAlone, leftType } of changes) {
    if (isOfValue(entered)) fields.push((...ended) => entered.handleCardEnter(card, true, ...ended))
    if (isOfValue(left)) fields.push((...ended) => left.handleCardLeave(card, ...ended))
    if (isStored(entered)) {
      if (isAlone) relocated.push(entered)
      else if (left)
        moves.push((...ended) => cardActions.switchGroup(card, left, entered, position, ...ended))
      else moves.push((...ended) => cardActions.addToGroup(card, entered, position, ...ended))
    } else if (leftType) {
      moves.push((...ended) => cardActions.removeFromGroupType(card, leftType, position, ...ended))
    } else if (isStored(left)) {
      moves.push((...ended) => cardActions.removeFromGroup(card, left, ...ended))
    }
  }

  if (relocated.length) moves.unshift((...ended) => cardActions.relocate(card, relocated, position, ...ended))
  if (position != null && changes.some(({ isPlaced, leftType }) => isPlaced && !leftType))
    moves.push((...ended) => cardActions.moveInUngrouped(card, position, ...ended))
  return [...fields, ...moves]
}
