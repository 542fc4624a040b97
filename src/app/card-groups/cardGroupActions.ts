import dayjs from '@/app/common/dates/dayjs'
import type { OnRefused } from '@/app/common/records/writeRecord'
import { Injectable } from '@/app/registry'
import type { ApiResponse } from '@/services/apiTypes'
import type { Card, CardGroup, CardGroupType, CardStateId, Id } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    cardGroupActions: CardGroupActions
  }
}

type Done<Result = void> = (result: Result) => void
type BoardRef = Pick<Card, 'id'>

const settings = [
  'title',
  'description',
  'color',
  'icon',
  'show_flow_indicator',
  'always_show_description',
  'is_creation_hidden',
  'card_state',
  'default_card_model_id',
  'auto_assign_user',
  'max_cards_limit',
] as const

const dayOf = (date: CardGroup['start_date']) => (date ? dayjs(date).format('YYYY-MM-DD') : null)

/** All that people can set in a group. */
const settingsOf = (group: Partial<CardGroup>) => ({
  ...Object.fromEntries(settings.map((name) => [name, group[name]])),
  start_date: dayOf(group.start_date ?? null),
  end_date: dayOf(group.end_date ?? null),
  validation_rule: group.validation_rule || null,
})

/** A group to create; the server gives it the rest. */
export type NewGroup = Partial<CardGroup> & Pick<CardGroup, 'type_id' | 'title'> & { id?: undefined }

/**
 * Writes groups. Except for the state of their cards, nothing changes here before the server has answered. A refusal is
 * reported to the user, and then to the caller.
 */
export class CardGroupActions extends Injectable(
  'boardContext',
  'card_groupsService',
  'cardGroupStore',
  'cardGroupSubscriptionStore',
  'cardGroupTypeStore',
  'cardStateStore',
  'cardStore',
  'projectStore',
) {
  /** Saves all settings of a group, or creates it. */
  save(group: CardGroup | NewGroup, done?: () => void, failed?: OnRefused): void {
    if (group.id === undefined) this.createFromObject(group, done, failed)
    else this.update(group, settingsOf(group), done, failed)
  }

  create(
    groupType: Pick<CardGroupType, 'id'>,
    parent: BoardRef,
    title: string,
    done?: Done<CardGroup>,
    failed?: OnRefused,
  ): void {
    const values = { card_id: parent.id, type_id: groupType.id, title }
    void this.card_groupsService.create_group
      .prepare(values)
      .post<CardGroup>()
      .then(({ data }) => {
        const group = this.store(data)
        done?.(group)
      }, failed)
  }

  /** The object takes over what the server has made of it. */
  createFromObject(group: NewGroup, done?: () => void, failed?: OnRefused): void {
    const values = { card_id: this.boardOf(group), type_id: group.type_id, ...settingsOf(group) }
    void this.card_groupsService.create_group
      .prepare(values)
      .post<CardGroup>()
      .then(({ data }) => {
        this.store(Object.assign(group, data))
        done?.()
      }, failed)
  }

  /** Dates are texts here, "YYYY-MM-DD". */
  update(group: CardGroup, changes: Partial<CardGroup>, done?: () => void, failed?: OnRefused): void {
    const request = this.card_groupsService.update.prepare({ ...this.address(group), ...changes })
    this.apply(group, request.put<CardGroup>(), (answer) => this.store(answer), done, failed)
  }

  /** To another place among the groups of its board. */
  move(group: CardGroup, position: number, done?: () => void, failed?: OnRefused): void {
    const { cardGroupStore } = this
    const request = this.card_groupsService.relocate.prepare({ ...this.address(group), position })
    const save = (answer: CardGroup) => {
      cardGroupStore.relocate(cardGroupStore.get(group.id), answer.position)
      this.store(answer)
    }
    this.apply(group, request.post<CardGroup>(), save, done, failed)
  }

  /** To another board, with its cards or without them. */
  relocate(
    group: CardGroup,
    parent: Card,
    relocateCards = false,
    done?: () => void,
    failed?: OnRefused,
  ): void {
    const { cardGroupStore, cardStore } = this
    const values = { ...this.address(group), parent_id: parent.id, relocate_cards: relocateCards }
    const save = (answer: CardGroup) => {
      if (relocateCards) cardStore.relocateAllInGroupToParent(group, parent)
      else cardStore.relocateAllInGroupToGroup(group, null)
      cardGroupStore.reorder(group, null, group.position)
      const moved = this.store(answer)
      cardGroupStore.reorder(moved, moved.position)
    }
    this.apply(group, this.card_groupsService.relocate.prepare(values).post<CardGroup>(), save, done, failed)
  }

  archive(group: CardGroup, archiveChildren = false, done?: () => void, failed?: OnRefused): void {
    const { cardGroupStore, cardStore } = this
    const values = { ...this.address(group), archive_children: archiveChildren }
    const save = (answer: CardGroup) => {
      if (archiveChildren) cardStore.archiveAllFromGroup(group)
      cardGroupStore.reorder(group, null, group.position)
      this.store(answer)
      // Cards show differently when one of their groups is archived.
      cardStore.root.broadcast('changed')
    }
    this.apply(group, this.card_groupsService.archive.prepare(values).post<CardGroup>(), save, done, failed)
  }

  restore(group: CardGroup, done?: () => void, failed?: OnRefused): void {
    const request = this.card_groupsService.restore.prepare(this.address(group))
    const save = (answer: CardGroup) => {
      const restored = this.store(answer)
      this.cardGroupStore.reorder(restored, restored.position)
    }
    this.apply(group, request.delete<CardGroup>(), save, done, failed)
  }

  delete(group: CardGroup, done?: () => void, failed?: OnRefused): void {
    const request = this.card_groupsService.delete.prepare(this.address(group))
    this.apply(group, request.delete(), () => this.forget(group), done, failed)
  }

  /** For a group that is deleted on the server: nothing here may go by it any more. */
  forget(group: CardGroup): void {
    const { cardGroupStore, cardStateStore, cardStore } = this
    cardGroupStore.transaction(() => {
      cardStateStore.createOrUpdateAliasFromGroup({ ...group, card_state: null })
      // The others have closed up to an archived one already.
      if (!group.is_archived) cardGroupStore.reorder(group, null, group.position)
      cardGroupStore.remove(group)
      cardStore.clearGroupsAfterDeletion(group)
    })
  }

  /** Gives all cards of the group a state. */
  setCardsState(group: CardGroup, state: CardStateId, done?: () => void, failed?: OnRefused): void {
    const { cardStore } = this
    const cards = cardStore.query({ is_archived: false, groups: cardStore.matchGroup(group.id) }).toArray()
    const before = cards.map(({ id, state, finished, state_alias_id }) => ({
      id,
      state,
      finished,
      state_alias_id,
    }))
    cardStore.setCardsStateFromGroup(group, state)
    const request = this.card_groupsService.set_cards_state.prepare({ ...this.address(group), state })
    const undo: OnRefused = (failure) => {
      cardStore.updateMany(before.filter(({ id }) => cardStore.exists(id)))
      failed?.(failure)
    }
    void request.post().then(() => done?.(), undo)
  }

  toggleSubscribed(group: CardGroup, done?: () => void, failed?: OnRefused): void {
    const { cardGroupSubscriptionStore } = this
    const address = this.address(group)
    const isSubscribed = cardGroupSubscriptionStore.isSubscribed(group)
    const request = isSubscribed
      ? this.card_groupsService.unsubscribe.prepare(address).delete()
      : this.card_groupsService.subscribe.prepare(address).post()
    const save = () =>
      isSubscribed
        ? cardGroupSubscriptionStore.unsubscribe(group)
        : cardGroupSubscriptionStore.subscribe(group)
    this.apply(group, request, save, done, failed)
  }

  /** Whether the user hears of every change of the group's cards. Only subscribed groups have this. */
  toggleCardNotifications(group: CardGroup, done?: () => void, failed?: OnRefused): void {
    const { cardGroupSubscriptionStore } = this
    const notify_card_changes = !cardGroupSubscriptionStore.getForGroup(group)?.notify_card_changes
    const values = { ...this.address(group), notify_card_changes }
    const save = () => cardGroupSubscriptionStore.toggleCardNotifications(group)
    this.apply(group, this.card_groupsService.subscribe.prepare(values).post(), save, done, failed)
  }

  /** Puts the server's answer in the place of the group, and keeps the state that it may stand for in step. */
  private store(answer: CardGroup): CardGroup {
    // The cards keep the counters in step. Those of the answer may lack what has just been done to cards.
    const { nb_cards, nb_finished_cards, progress } = this.cardGroupStore.tryGet(answer.id) ?? answer
    const group = this.cardGroupStore.upsert({ ...answer, nb_cards, nb_finished_cards, progress })
    this.cardStateStore.createOrUpdateAliasFromGroup(group)
    return group
  }

  /** Screens redraw once, unless the group has gone meanwhile. */
  private apply<Answer>(
    group: CardGroup,
    sending: Promise<ApiResponse<Answer>>,
    save: (answer: Answer) => void,
    done?: () => void,
    failed?: OnRefused,
  ): void {
    void sending.then(({ data }) => {
      const { cardGroupStore } = this
      if (cardGroupStore.exists(group.id)) cardGroupStore.transaction(() => save(data))
      done?.()
    }, failed)
  }

  private address(group: CardGroup) {
    return { card_id: this.boardOf(group), group_id: group.id }
  }

  /** Groups are reached through a card: their board or, for those of a team, any board where they are used. */
  private boardOf({ scope, parent_id, type_id }: Pick<CardGroup, 'type_id'> & Partial<CardGroup>): Id {
    if (scope !== 'org' && parent_id != null) return parent_id
    if (this.boardContext.isActive()) return this.boardContext.getBoard().id
    const usedBy = this.cardGroupTypeStore.tryGet(type_id)?.used_by ?? []
    const project = usedBy.map((id) => this.projectStore.tryGet(id)).find((held) => held !== null)
    if (!project) throw new Error('No workspace is known that uses this group')
    return project.top_level_card.id
  }
}
