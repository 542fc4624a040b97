/*
 * Sends every change of a group and its automations to the server, and brings the stores in line
 * with the answer. Most methods follow one pattern: prepare a request, then hand writeGroup a send
 * function, a save callback for the stores and, where the outcome can be checked, a lookUp.
 * Requests that create something go through sendOnce, so that they can be recognised if they have
 * already arrived. Within the save callbacks the order matters, because positions are closed up
 * from the old place before the new one is filled.
 */
import dayjs from '@/app/common/dates/dayjs'
import { foundIn, sendAgain, sendOnce, sendRemoval } from '@/app/common/records/sendOnce'
import { atLeast, ifChanged, write, type Write } from '@/app/common/records/write'
import { Injectable } from '@/app/registry'
import type { OnFailure, Send, SettingsOf } from '@/services/apiTypes'
import type { Card, CardGroup, CardGroupAction, CardGroupType, CardStateId, Id } from '@/services/records'
import type { resources } from '@/services/resources'
import { addressOf, boardOf, writeGroup } from './groupWrites'

declare module '@/app/registry' {
  interface Services {
    cardGroupActions: CardGroupActions
  }
}

type ActionOptions = CardGroupAction['options']
type BoardRef = Pick<Card, 'id'>

/**
 * These are copied unchanged. Dates and the validation rule are not listed, because settingsOf has
 * to normalise them first.
 */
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

export type GroupChanges = Partial<Pick<CardGroup, SettingsOf<typeof resources.card_groups.update>>>

/**
 * Drops the time of day, and turns a missing or empty date into null.
 */
export const dayOf = (date: CardGroup['start_date']) => (date ? dayjs(date).format('YYYY-MM-DD') : null)

/** All that people can set in a group. */
const settingsOf = (group: Partial<CardGroup>): Required<GroupChanges> => ({
  ...(Object.fromEntries(settings.map((name) => [name, group[name]])) as Pick<
    CardGroup,
    (typeof settings)[number]
  >),
  start_date: dayOf(group.start_date ?? null),
  end_date: dayOf(group.end_date ?? null),
  validation_rule: group.validation_rule || null,
})

/** A group to create; the server gives it the rest. */
export type NewGroup = Partial<CardGroup> & Pick<CardGroup, 'type_id' | 'title'> & { id?: undefined }

/**
 * Writes groups. Except for the state of their cards, nothing changes here before the server has answered.
 */
export class CardGroupActions extends Injectable(
  'card_groupsService',
  'cardGroupActionStore',
  'cardGroupStore',
  'cardGroupSubscriptionStore',
  'cardStateStore',
  'cardStore',
) {
  /** Saves all settings of a group, or creates it. */
  save(group: CardGroup | NewGroup): Promise<void> {
    // An undefined id marks a group that the server does not know yet. An existing group is sent
    // with all its settings, not just the edited ones.
    return group.id === undefined ? this.createFromObject(group) : this.update(group, settingsOf(group))
  }

  create(groupType: Pick<CardGroupType, 'id'>, parent: BoardRef, title: string): Promise<CardGroup> {
    const send = this.creation({ card_id: parent.id, type_id: groupType.id }, { title })
    return write({ about: parent, send, save: (answer: CardGroup) => this.store(answer) })
  }

  /** The object takes over what the server has made of it. */
  createFromObject(group: NewGroup): Promise<void> {
    const send = this.creation({ card_id: boardOf(group), type_id: group.type_id }, settingsOf(group))
    // Assigning the answer to the caller's object gives it an id, so a second save of the same
    // object updates the group instead of creating another.
    return write({ send, save: (answer: CardGroup) => void this.store(Object.assign(group, answer)) })
  }

  /** Dates are texts here, "YYYY-MM-DD". */
  update(group: CardGroup, changes: GroupChanges, alert?: OnFailure): Promise<void> {
    const request = this.card_groupsService.update.prepare({ ...addressOf(group), ...changes })
    return writeGroup(group, {
      send: request.put,
      lookUp: this.ifChanged(group, changes),
      save: (answer: CardGroup) => this.store(answer),
      alert,
    })
  }

  /** To another place among the groups of its board. */
  move(group: CardGroup, position: number): Promise<void> {
    const { cardGroupStore } = this
    const request = this.card_groupsService.relocate.prepare({ ...addressOf(group), position })
    const save = (answer: CardGroup) => {
      // This has to come before the answer is stored: the store still holds the group at its old
      // position, and needs that to shift the groups in between.
      cardGroupStore.relocate(cardGroupStore.get(group.id), answer.position)
      this.store(answer)
    }
    return writeGroup(group, { send: request.post, lookUp: this.ifChanged(group, { position }), save })
  }

  /** To another board, with its cards or without them. */
  relocate(group: CardGroup, parent: Card, relocateCards = false): Promise<void> {
    const { cardGroupStore, cardStore } = this
    const values = { ...addressOf(group), parent_id: parent.id, relocate_cards: relocateCards }
    // The cards go first, while the group still has its old board here. Then the old board closes
    // up and the new one makes room: a group that goes from position 2 to position 0 gives
    // reorder(group, null, 2), and after storing, reorder(moved, 0).
    const save = (answer: CardGroup) => {
      if (relocateCards) cardStore.relocateAllInGroupToParent(group, parent)
      else cardStore.relocateAllInGroupToGroup(group, null)
      cardGroupStore.reorder(group, null, group.position)
      const moved = this.store(answer)
      cardGroupStore.reorder(moved, moved.position)
    }
    return writeGroup(group, {
      send: this.card_groupsService.relocate.prepare(values).post,
      lookUp: this.ifChanged(group, { parent_id: parent.id }),
      save,
    })
  }

  archive(group: CardGroup, archiveChildren = false): Promise<void> {
    const { cardGroupStore, cardStore } = this
    const values = { ...addressOf(group), archive_children: archiveChildren }
    const save = (answer: CardGroup) => {
      // The cards are archived here only if the server was asked to do the same. The remaining
      // groups close up by the position that the group had before the answer is stored.
      if (archiveChildren) cardStore.archiveAllFromGroup(group)
      cardGroupStore.reorder(group, null, group.position)
      this.store(answer)
      // Cards show differently when one of their groups is archived.
      cardStore.root.broadcast('changed')
    }
    return writeGroup(group, {
      send: this.card_groupsService.archive.prepare(values).post,
      lookUp: this.ifChanged(group, { is_archived: true }),
      save,
    })
  }

  restore(group: CardGroup): Promise<void> {
    const request = this.card_groupsService.restore.prepare(addressOf(group))
    // The reverse order of archiving: the answer is stored first, because it tells the position at
    // which the other groups must make room.
    const save = (answer: CardGroup) => {
      const restored = this.store(answer)
      this.cardGroupStore.reorder(restored, restored.position)
    }
    return writeGroup(group, {
      send: request.delete,
      lookUp: this.ifChanged(group, { is_archived: false }),
      save,
    })
  }

  delete(group: CardGroup): Promise<void> {
    const request = this.card_groupsService.delete.prepare(addressOf(group))
    // The stores are cleared by forget, the same steps that serve for a group that is already gone
    // from the server.
    return writeGroup(group, { send: sendRemoval(request.delete), save: () => this.forget(group) })
  }

  /** For a group that is deleted on the server: nothing here may go by it any more. */
  forget(group: CardGroup): void {
    const { cardGroupStore, cardStateStore, cardStore } = this
    // One transaction holds all steps, since each leaves the stores only partly updated.
    cardGroupStore.transaction(() => {
      // A copy without a state is passed, so the alias is updated as for a group that stands for
      // no state, and the group object itself stays as it was.
      cardStateStore.createOrUpdateAliasFromGroup({ ...group, card_state: null })
      // The others have closed up to an archived one already.
      if (!group.is_archived) cardGroupStore.reorder(group, null, group.position)
      cardGroupStore.remove(group)
      cardStore.clearGroupsAfterDeletion(group)
    })
  }

  /** Gives all cards of the group a state. */
  setCardsState(group: CardGroup, state: CardStateId): Promise<void> {
    const { cardStore } = this
    const cards = cardStore.query({ is_archived: false, groups: cardStore.matchGroup(group.id) }).toArray()
    // The fields are copied before the change, as the change overwrites them in the store.
    const before = cards.map(({ id, state, finished, state_alias_id }) => ({
      id,
      state,
      finished,
      state_alias_id,
    }))
    // Applies the state at once and returns the function that undoes it. Cards that have been
    // removed in the meantime are skipped, so undoing does not bring them back.
    const change = () => {
      cardStore.setCardsStateFromGroup(group, state)
      return () => void cardStore.updateMany(before.filter(({ id }) => cardStore.exists(id)))
    }
    const request = this.card_groupsService.set_cards_state.prepare({ ...addressOf(group), state })
    return write({ change, send: sendAgain(request.post) })
  }

  toggleSubscribed(group: CardGroup): Promise<void> {
    const { cardGroupSubscriptionStore } = this
    const address = addressOf(group)
    // Read once, before sending. The request and the save both go by this value, so they agree
    // even if the store changes while the request is under way.
    const isSubscribed = cardGroupSubscriptionStore.isSubscribed(group)
    const { subscribe, unsubscribe } = this.card_groupsService
    const send = sendAgain(
      isSubscribed ? unsubscribe.prepare(address).delete : subscribe.prepare(address).post,
    )
    const save = () =>
      isSubscribed
        ? cardGroupSubscriptionStore.unsubscribe(group)
        : cardGroupSubscriptionStore.subscribe(group)
    return writeGroup(group, { send, save })
  }

  /** Whether the user hears of every change of the group's cards. Only subscribed groups have this. */
  toggleCardNotifications(group: CardGroup): Promise<void> {
    const { cardGroupSubscriptionStore } = this
    // The request names the wanted value instead of asking for a switch, so sending it again has
    // the same effect. A missing or false setting becomes true.
    const notify_card_changes = !cardGroupSubscriptionStore.getForGroup(group)?.notify_card_changes
    const values = { ...addressOf(group), notify_card_changes }
    const save = () => cardGroupSubscriptionStore.toggleCardNotifications(group)
    return writeGroup(group, {
      send: sendAgain(this.card_groupsService.subscribe.prepare(values).post),
      save,
    })
  }

  /** Adds an automation of the action type with this name. */
  addAction(group: CardGroup, action: string, options: ActionOptions): Promise<void> {
    const { add_action, list_actions } = this.card_groupsService
    const address = addressOf(group)
    // A repeated request would add a second automation, so sendOnce gets the means to find one
    // that was already made: the automations known here, and a search of the server's list for the
    // same action with at least these options. For group 7 and 'append_to_group' the key is "7
    // append_to_group".
    const send = sendOnce(add_action.prepare({ ...address, action, options }).post, {
      makes: 'automation',
      of: `${group.id} ${action}`,
      known: this.cardGroupActionStore.query(),
      find: foundIn<CardGroupAction>(list_actions.prepare(address).get, {
        action,
        options: atLeast(options),
      }),
    })
    return writeGroup(group, { send, save: (answer: CardGroupAction) => this.storeAction(group, answer) })
  }

  updateAction(group: CardGroup, { id }: CardGroupAction, options: ActionOptions): Promise<void> {
    const request = this.card_groupsService.update_action.prepare({
      ...addressOf(group),
      action_id: id,
      options,
    })
    const save = (answer: CardGroupAction) => {
      // The old entry is taken out first, so that none of its options can linger beside the new
      // ones.
      this.cardGroupActionStore.removeAll({ id })
      this.storeAction(group, answer)
    }
    // The lookup reads the group's whole list of automations, so the id goes along with the
    // options to tell which entry is meant.
    const { get } = this.card_groupsService.list_actions.prepare(addressOf(group))
    return writeGroup(group, { send: request.put, lookUp: ifChanged(get, { id, options }), save })
  }

  removeAction(group: CardGroup, { id }: CardGroupAction): Promise<void> {
    const { cardGroupActionStore } = this
    const request = this.card_groupsService.remove_action.prepare({ ...addressOf(group), action_id: id })
    const save = () => {
      // The entry must be gone before the count. Removing the last one then gives 0 and
      // has_actions becomes false; with one left, it stays true.
      cardGroupActionStore.removeAll({ id })
      this.cardGroupStore.update(group, {
        has_actions: cardGroupActionStore.scopedByGroup(group).count() > 0,
      })
    }
    return writeGroup(group, { send: sendRemoval(request.delete), save })
  }

  /**
   * Builds the lookUp for updates of a group: it fetches the group and compares it with the wanted
   * changes. The fetched settings pass through settingsOf, so that a date with a time compares
   * equal to the plain day that was sent, and an empty validation rule to null. Fields outside the
   * settings, such as position, parent_id and is_archived, are kept from the fetched group.
   */
  private ifChanged(
    group: CardGroup,
    changes: GroupChanges & Partial<CardGroup>,
  ): Write<CardGroup>['lookUp'] {
    return ifChanged<CardGroup>(
      this.card_groupsService.get.prepare(addressOf(group)).get,
      changes,
      (found) => ({
        ...found,
        ...settingsOf(found),
      }),
    )
  }

  private creation(place: { card_id: Id; type_id: number | null }, settings: GroupChanges): Send {
    const { create_group, list_all } = this.card_groupsService
    const { color, title } = settings
    // The server may choose a colour.
    const made = { ...settings, color: color ?? undefined }
    // The key joins board, type and title: board 5, type 2 and "Done" give "5 2 Done". Fetched
    // groups are reduced by settingsOf to the same form as the settings that were sent.
    return sendOnce(create_group.prepare({ ...place, ...settings }).post, {
      makes: 'group',
      of: `${place.card_id} ${place.type_id} ${title}`,
      known: this.cardGroupStore.query(),
      find: foundIn<CardGroup>(list_all.prepare(place).get, made, settingsOf),
    })
  }

  /**
   * Sets has_actions along with the entry, so the group shows that it has automations without
   * being fetched again.
   */
  private storeAction(group: CardGroup, automation: CardGroupAction): void {
    this.cardGroupActionStore.upsert(automation)
    this.cardGroupStore.update(group, { has_actions: true })
  }

  /** Puts the server's answer in the place of the group, and keeps the state that it may stand for in step. */
  private store(answer: CardGroup): CardGroup {
    // The alias is made from the group as the store now holds it, and callers get that one too, to
    // go on with its new position.
    const group = this.cardGroupStore.upsert(answer)
    this.cardStateStore.createOrUpdateAliasFromGroup(group)
    return group
  }
}
