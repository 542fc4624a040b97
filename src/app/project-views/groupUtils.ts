import { isDynamic, type DynamicGroup } from '@/app/card-groups/dynamicGroup'
import type { FieldValues } from '@/app/card/cardActions/cardCreation'
import type { OrderBy } from '@/app/card/store/cardUtils'
import { alerting } from '@/app/common/records/write'
import { live } from '@/app/live'
import { Injectable } from '@/app/registry'
import type { CardDrop, ListGroups, NewCards } from '@/app/view-modes/cardEditing'
import { injectInto } from '@/app/view-modes/groups/injectInto'
import {
  byReference,
  getFinishedCardsCount,
  getStats,
  type FieldSum,
} from '@/app/view-modes/groups/listCards'
import { listKey } from '@/app/view-modes/groups/useListSettings'
import type { Card, CardGroup, CardGroupType, Id, Project } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    projectViewsGroupUtils: GroupUtils
  }
}

/** What the lists of every board mode have in common: their order, what they count, and what they write. */
export class GroupUtils extends Injectable(
  'addCardLinkModal',
  'boardContext',
  'cardActions',
  'cardModal',
  'cardStore',
  'rolePermissions',
) {
  readonly injectInto = injectInto
  readonly getFinishedCardsCount = getFinishedCardsCount

  getViewOptionsKeyFromGroup(prefix: string, group: CardGroup | null | undefined, title: string): string {
    return listKey(prefix, group?.title ?? title)
  }

  /** The order that was chosen for the list or the view. `forced`: nobody can drag cards into another one. */
  getOrderBy(group: CardGroup | null | undefined, key: string, forced = false): OrderBy | null {
    const options = this.boardContext.getViewModeOptions()
    const saved = (options.get(`${key}_order`) ?? options.get('order_by')) as OrderBy | undefined
    if (saved?.value) return saved
    const isDragged =
      !forced && !this.boardContext.areAllDescendantsIncluded() && !(group && isDynamic(group))
    return isDragged ? null : byReference
  }

  canCreateCard(project: Project | null, groups: ListGroups): boolean {
    if (!project || live(project).is_archived) return false
    return (
      groups.some((group) => !group?.is_creation_hidden) &&
      groups.every((group) =>
        this.rolePermissions.canAddCard(project, group && !isDynamic(group) ? group.id : null),
      )
    )
  }

  getStats(cards: readonly Card[]): FieldSum[] {
    return getStats(cards, this.boardContext.getProject())
  }

  createCard(
    groups: ListGroups,
    { text, mustOpen, selector, shown, refused }: NewCards,
    values?: FieldValues,
  ): void {
    const { boardContext, cardActions } = this
    const { stored, dynamic } = byKind(groups)
    const enter = (card: Card) => {
      boardContext.refreshFilterAfterCardChange(card)
      for (const group of dynamic) {
        // Its card type may lack the field that the new card was to have.
        if (!card.attributes.some(({ id }) => id === group.attribute_id)) group.handleCardEnter(card, false)
      }
    }
    const created = cardActions.createMany(
      boardContext.getBoard(),
      text,
      stored,
      { ...valuesOf(dynamic), ...values },
      (cards) => {
        cards.forEach(enter)
        if (mustOpen && cards.length) void this.cardModal.open(cards[0], selector)
      },
      (lines, failure, letGo) => alerting(() => refused?.(lines, letGo))(failure),
    )
    if (created.length) shown?.(created[0][0])
  }

  openCreateLinkModal(groups: ListGroups, values?: FieldValues): void {
    const { stored, dynamic } = byKind(groups)
    void this.addCardLinkModal.open(this.boardContext.getBoard(), stored, dynamic, values)
  }

  /**
   * Gives a dropped card the groups of the list that it was dropped into. The promise settles when the server has
   * answered everything; what it refused is back where it was by then.
   */
  async handleCardDropped(groups: ListGroups, { card, from, position, isCopy }: CardDrop): Promise<void> {
    const { boardContext, cardActions, cardStore } = this
    const toAdd: CardGroup[] = []
    const toRelocate: CardGroup[] = []
    const toLeave = new Map<Id, CardGroupType>()
    let isReordered = false

    groups.forEach((group, index) => {
      const level = boardContext.getGroupBy()?.[index]
      const groupType = level?.getGroupType(true)
      const left = from[index]
      if (group && isDynamic(group)) {
        const held = group.getCardStore(true, true)
        if (!held?.exists(card.id)) group.handleCardEnter(card, isCopy)
      } else if (group) {
        if (isCopy && !level?.oneGroupPerCard) toAdd.push(group)
        else toRelocate.push(group)
      } else if (left && isDynamic(left)) left.handleCardLeave(card)
      else if (groupType && card.groups.some(({ type_id }) => type_id === groupType.id)) {
        toLeave.set(groupType.id, groupType)
      } else isReordered = true
    })

    if (toAdd.length) cardActions.addToGroup(card, toAdd, position)
    if (toRelocate.length) cardActions.relocate(card, toRelocate, position)
    for (const groupType of toLeave.values()) cardActions.removeFromGroupType(card, groupType, position)
    if (isReordered && position !== undefined) cardActions.moveInUngrouped(card, position)
    // One write may have waited for another.
    while (cardStore.isLocked(card)) {
      await new Promise<void>((resolve) => cardStore.unlocked(card, () => resolve()))
    }
  }
}

function byKind(groups: ListGroups) {
  const held = groups.filter((group) => group !== null)
  return { stored: held.filter((group) => !isDynamic(group)), dynamic: held.filter(isDynamic) }
}

const valuesOf = (groups: DynamicGroup[]): FieldValues =>
  Object.fromEntries<unknown>(groups.map((group) => [String(group.attribute_id), group.attribute_value]))
