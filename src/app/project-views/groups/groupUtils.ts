import { computed } from 'vue'
import type { DynamicGroup } from '@/app/card-groups/dynamicGroup'
import type { FieldValues } from '@/app/card/cardActions/cardCreation'
import type { OrderBy } from '@/app/card/store/cardUtils'
import { live } from '@/app/live'
import { Injectable } from '@/app/registry'
import type { Attribute, Card, CardGroup, CardGroupType, Id, Project } from '@/services/records'
import { Matchers } from '@/store'

declare module '@/app/registry' {
  interface Services {
    projectViewsGroupUtils: GroupUtils
  }
}

/** The group of a list at each level of the board's grouping; null for the cards that have none there. */
export type ListGroups = readonly (CardGroup | null)[]

export interface FieldSum {
  attr: Attribute
  type: string
  value: unknown
}

export const isDynamic = (group: CardGroup): group is DynamicGroup => 'is_dynamic' in group

const byReference: OrderBy = { value: 'ref', reverse: false }

const countsAsWork = ({ is_archived, state }: Card): boolean =>
  !is_archived && state !== 'dropped' && state !== 'closed'

/** What the lists of every board mode have in common: their cards and order, what they count, and what they write. */
export class GroupUtils extends Injectable(
  'attributeTypes',
  'boardContext',
  'cardActions',
  'cardModal',
  'cardModelStore',
  'cardStore',
  'cardUtils',
  'rolePermissions',
) {
  /** One pass over the board for all its lists: each of thirty would look at every card. */
  private readonly cardsByGroup = computed(() => {
    const lists = new Map<Id, Card[]>()
    for (const card of live(this.boardContext.getCardStore()).query()) {
      for (const { id } of card.groups) {
        const list = lists.get(id)
        if (list) list.push(card)
        else lists.set(id, [card])
      }
    }
    return lists
  })

  /** The cards that the open board shows in a group, in no order. Computed values that ask follow them. */
  cardsIn(group: CardGroup): readonly Card[] {
    if (isDynamic(group)) return live(this.boardContext.getCardStore(group)).query().toArray()
    return this.cardsByGroup.value.get(group.id) ?? []
  }

  /** Without an order of their own, cards stand as people dragged them: in the group, or in the workspace. */
  inOrder(cards: readonly Card[], group: CardGroup | null, orderBy: OrderBy | null): Card[] {
    if (orderBy) return [...cards].sort(this.cardUtils.getCompareFunc(orderBy))
    const placeOf = (card: Card) =>
      group ? (card.groups.find(({ id }) => id === group.id)?.position ?? 0) : card.position
    return cards
      .map((card) => ({ card, place: placeOf(card) }))
      .sort((a, b) => a.place - b.place || (a.card.id < b.card.id ? -1 : 1))
      .map(({ card }) => card)
  }

  getViewOptionsKeyFromGroup(prefix: string, group: CardGroup | null | undefined, title: string): string {
    return `${prefix}_${group?.title ?? title}`
  }

  /** The order that was chosen for the list or the view. `forced`: nobody can drag cards into another one. */
  getOrderBy(group: CardGroup | null, key: string, forced = false): OrderBy | null {
    const options = this.boardContext.getViewModeOptions()
    const saved = (options.get(`${key}_order`) ?? options.get('order_by')) as OrderBy | undefined
    // A list can keep the dragged order although the view has another one.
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

  getFinishedCardsCount(cards: readonly Card[]): number {
    return cards.filter((card) => card.finished && countsAsWork(card)).length
  }

  /** The sums of all fields that can be added up. */
  getStats(cards: readonly Card[]): FieldSum[] {
    const { attributeTypes, boardContext, cardModelStore } = this
    const ids = [
      cardModelStore.getProjectModel(boardContext.getProject())?.id,
      ...cards.map((card) => card.model_id),
    ]
    const fields = cardModelStore.scoped({ id: Matchers.any(ids) }).getAggregatableAttributes()
    return fields.toArray().flatMap((attr) => {
      const { sum } = attributeTypes.get(attr.type)?.aggregates ?? {}
      const values = cards.flatMap(
        ({ attributes }) => attributes.find(({ id }) => id === attr.id)?.value ?? [],
      )
      return sum ? { attr, type: attr.type, value: sum(values) } : []
    })
  }

  /**
   * Creates a card for each line of the text. `shown` gets the first one as soon as it shows; `refused` gets back the
   * lines that the server did not take.
   */
  createCard(
    groups: ListGroups,
    text: string,
    mustOpen: boolean,
    shown?: (card: Card) => void,
    refused?: (text: string) => void,
  ): void {
    const { boardContext, cardActions } = this
    const held = groups.filter((group) => group !== null)
    const dynamic = held.filter(isDynamic)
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
      held.filter((group) => !isDynamic(group)),
      valuesOf(dynamic),
      (cards) => {
        cards.forEach(enter)
        if (mustOpen && cards.length) void this.cardModal.open(cards[0])
      },
      refused,
    )
    if (created.length) shown?.(created[0][0])
  }

  /**
   * Gives a dropped card the groups of the list that it was dropped into. The promise settles when the server has
   * answered everything; what it refused is back where it was by then.
   */
  async handleCardDropped(
    groups: ListGroups,
    card: Card,
    source: ListGroups,
    position: number | undefined,
    isCopy: boolean,
  ): Promise<void> {
    const { boardContext, cardActions, cardStore } = this
    const toAdd: CardGroup[] = []
    const toRelocate: CardGroup[] = []
    const toLeave = new Map<Id, CardGroupType>()
    let isReordered = false

    groups.forEach((group, index) => {
      const level = boardContext.getGroupBy()?.[index]
      const groupType = level?.getGroupType(true)
      const left = source[index]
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

const valuesOf = (groups: DynamicGroup[]): FieldValues =>
  Object.fromEntries<unknown>(groups.map((group) => [String(group.attribute_id), group.attribute_value]))
