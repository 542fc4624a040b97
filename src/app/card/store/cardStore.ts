import { services } from '@/app/registry'
import type { Card, CardGroup, CardStateId, FieldValue, Id } from '@/services/records'
import type { GroupRef } from './cardPlaces'
import { CardScopes } from './cardScopes'
import type { CardStoreLoader } from './cardStoreLoader'
import { isMirror, isValidMirror } from './links'

const finishedStates: CardStateId[] = ['closed', 'dropped', 'completed']

/** The home of all cards: what boards, lists and menus do with them on this device. */
export class CardStore extends CardScopes {
  declare loader: () => CardStoreLoader
  readonly isMirror = isMirror
  readonly isValidMirror = isValidMirror

  isTemporaryCard(card: Card): boolean {
    return !!card._temp
  }

  /** A card that the user has typed and the server doesn't know yet, at the end of its groups and its workspace. */
  createTemporaryCard(
    parent: Card,
    title: string,
    groups?: CardGroup | null | readonly (CardGroup | null | undefined)[],
    fields?: Partial<Card>,
  ): Card {
    const joined = [groups].flat().filter((group) => !!group)
    const state = joined.findLast(({ card_state }) => card_state)?.card_state ?? 'undecided'
    return this.insert({
      ...fields,
      _temp: true,
      title,
      parent_id: parent.id,
      path: [...parent.path, { id: String(parent.id), title: parent.title, ref: parent.ref }],
      groups: joined.map(({ id, type_id, title, scope }) => ({
        id,
        type_id,
        title,
        scope,
        position: this.endOf(parent, id),
      })),
      attributes: joined.flatMap(({ auto_assign_user }) => assignedUser(auto_assign_user)),
      state,
      finished: finishedStates.includes(state),
      board_created: false,
      model_id: joined.findLast((group) => group.default_card_model_id)?.default_card_model_id ?? null,
      is_archived: false,
      project_id: parent.project_id,
      position: Math.max(this.lastPosition(parent.project_id), parent.nb_children) + 1,
    })
  }

  /** The server has saved a temporary card: the same record takes its id and fields, and counts from now on. */
  confirmTemporaryCard(card: Card, answer: Card): Card {
    const saved = { ...answer, _temp: undefined, offline: undefined }
    return this.transaction(() => {
      // A list that was loaded meanwhile brought the card. Whether its board and groups count it cannot be told here.
      if (this.exists(answer.id)) {
        this.stirred.parents.add(answer.parent_id!)
        this.remove(card)
        return this.update(saved)
      }
      return this.updateById(card.id, saved)
    })
  }

  archive(card: Card): void {
    this.update(card, { is_archived: true, is_pinned: false })
  }

  archiveAllFromGroup(group: GroupRef, limitToStates?: readonly CardStateId[]): void {
    this.updateMany(this.liveCardsOf(group, limitToStates), { is_archived: true })
  }

  /** The card goes to the end of each of its groups. */
  restore(card: Card): void {
    if (!card.is_archived) return
    const groups = card.groups.map((membership) => {
      const group = this.cardGroupStore.tryGet(membership.id)
      return group ? { ...membership, position: group.nb_cards } : membership
    })
    this.update(card, { is_archived: false, groups })
  }

  setCardsStateFromGroup(group: GroupRef, state: CardStateId): void {
    this.updateMany(this.liveCardsOf(group), {
      state,
      finished: finishedStates.includes(state),
      state_alias_id: (_held, card) => this.aliasOf(card, state),
    })
  }

  /** For a group that moved to another board with its cards. */
  relocateAllInGroupToParent(group: GroupRef, parent: Card): void {
    this.updateMany(this.root.query({ groups: this.matchGroup(group.id) }).toArray(), {
      parent_id: parent.id,
    })
  }

  /** Without a destination the cards just leave the group. */
  relocateAllInGroupToGroup(
    group: GroupRef,
    dest: CardGroup | null,
    limitToStates?: readonly CardStateId[],
  ): void {
    const cards = this.liveCardsOf(group, limitToStates)
    if (!dest) return this.leaveGroups(cards, ({ id }) => id === group.id)
    this.transaction(() => cards.forEach((card) => this.relocate(card, dest)))
  }

  addAllInGroupToGroup(group: GroupRef, dest: CardGroup, limitToStates?: readonly CardStateId[]): void {
    this.transaction(() =>
      this.liveCardsOf(group, limitToStates).forEach((card) => this.addToGroup(card, dest)),
    )
  }

  removeAllInGroupFromGroupType(
    group: GroupRef,
    groupType: { id: number },
    limitToStates?: readonly CardStateId[],
  ): void {
    this.leaveGroups(this.liveCardsOf(group, limitToStates), ({ type_id }) => type_id === groupType.id)
  }

  /** Call it when the group store no longer holds the group. */
  clearGroupsAfterDeletion(group: GroupRef): void {
    this.leaveGroups(this.root.query().toArray(), ({ id }) => id === group.id)
  }

  /** For the cards of this view: call it on the scope of the workspace. */
  clearGroupsAfterGroupTypeDisabled(groupType: { id: number }): void {
    this.leaveGroups(this.query().toArray(), ({ type_id }) => type_id === groupType.id)
  }

  private liveCardsOf(group: GroupRef, states?: readonly CardStateId[]): Card[] {
    const cards = this.root.query({ is_archived: false, groups: this.matchGroup(group.id) })
    return cards.filter(({ state }) => !states || states.includes(state)).toArray()
  }

  /** The place after all cards of a group, also while most of them are still to be loaded. */
  private endOf(parent: Card, groupId: Id): number {
    const cards = this.scopedByParentAndGroup(parent, { id: groupId }, false)
    const typed = cards.query(({ _temp }) => !!_temp).toArray().length
    return Math.max(cards.count(), (this.cardGroupStore.tryGet(groupId)?.nb_cards ?? 0) + typed)
  }

  private lastPosition(projectId: number): number {
    let last = 0
    for (const { position } of this.data.lookUp('project_id', projectId) ?? [])
      last = Math.max(last, position)
    return last
  }
}

/** The value that a group puts into its members field on cards created in it. */
function assignedUser(fieldId: number | null): FieldValue[] {
  if (!fieldId) return []
  const name = services.cardModelStore.getAttribute(fieldId)?.name ?? ''
  return [{ id: fieldId, name, type: 'members', value: [services.currentUser.embed()] }]
}
