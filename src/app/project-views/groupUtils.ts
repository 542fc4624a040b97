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
import type { Card, CardGroup, CardModel, Project } from '@/services/records'
import { dropCard } from './dragging/dropCard'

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
  'cardModelStore',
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
      this.neededModel(groups)?.id,
    )
    if (created.length) shown?.(created[0][0])
  }

  /** Cards without the fields that a board is grouped by stand nowhere on it, so new ones may need another type. */
  private neededModel(groups: ListGroups): CardModel | undefined {
    const { boardContext, cardModelStore } = this
    const levels = boardContext.getGroupBy()?.slice(0, groups.length) ?? []
    const fields = levels.flatMap((level) => level.getAttribute() ?? [])
    if (!fields.length) return
    const [board, project] = [boardContext.getBoard(), boardContext.getProject()]
    const usual = [
      byKind(groups).stored.findLast((group) => group.default_card_model_id)?.default_card_model_id,
      board.default_child_card_model_id,
      cardModelStore.tryGet(board.model_id)?.children_default_model_id,
      project?.default_child_card_model_id,
    ].find((id) => id != null)
    const hasAll = (model: CardModel | null) => {
      const held = cardModelStore.getExtendedModelAttributes(model, project)
      return fields.every((field) => held.exists(field))
    }
    if (hasAll(cardModelStore.tryGet(usual))) return
    return fields.map((field) => cardModelStore.getAttributeOwner(field)).find(hasAll)
  }

  openCreateLinkModal(groups: ListGroups, values?: FieldValues): void {
    const { stored, dynamic } = byKind(groups)
    void this.addCardLinkModal.open(this.boardContext.getBoard(), stored, dynamic, values)
  }

  /** Brings a dropped card into the list with these groups. The promise settles when the server has answered. */
  handleCardDropped(groups: ListGroups, drop: CardDrop): Promise<void> {
    return dropCard({ ...drop, groups, levels: this.boardContext.getGroupBy() ?? [] })
  }
}

function byKind(groups: ListGroups) {
  const held = groups.filter((group) => group !== null)
  return { stored: held.filter((group) => !isDynamic(group)), dynamic: held.filter(isDynamic) }
}

const valuesOf = (groups: DynamicGroup[]): FieldValues =>
  Object.fromEntries<unknown>(groups.map((group) => [String(group.attribute_id), group.attribute_value]))
