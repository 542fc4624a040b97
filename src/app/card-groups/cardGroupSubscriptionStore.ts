/*
 * Keeps the user's subscriptions to groups, one for each group, and derives from them which cards
 * the user hears of. A card has no subscription of its own here: its group memberships are looked
 * up one by one, and those whose subscription has `notify_card_changes` count.
 */
import type { Card, CardGroupMembership, CardGroupSubscription, Id } from '@/services/records'
import { Store } from '@/store'

interface StoredSubscription extends CardGroupSubscription {
  /** The group's. */
  id: Id
}

/** The groups of the open workspace that the user follows, perhaps with all their cards. */
export class CardGroupSubscriptionStore extends Store<StoredSubscription> {
  override typeName = 'cardGroupSubscription'
  override enableLocalStorage = false
  override dropDuplicates = true

  override format(subscription: StoredSubscription): StoredSubscription {
    // The group's id becomes the record's id, which is what lets the other methods look up, update
    // and remove by group.
    return Object.assign(subscription, { id: subscription.group_id })
  }

  getForGroup(group: { id: Id }): StoredSubscription | null {
    return this.tryGet(group.id)
  }

  isSubscribed(group: { id: Id }): boolean {
    return this.exists(group.id)
  }

  /** The subscriptions through which the user hears of a card; `withGroup` pairs each with the card's membership. */
  getAllForCard(card: Card, withGroup?: false): StoredSubscription[]
  getAllForCard(card: Card, withGroup: true): [StoredSubscription, CardGroupMembership][]
  getAllForCard(card: Card, withGroup = false) {
    // Keeps the order of the card's groups. Groups that aren't followed, or are followed without
    // their cards, drop out.
    const pairs = card.groups.flatMap((membership): [StoredSubscription, CardGroupMembership][] => {
      const subscription = this.getForGroup(membership)
      return subscription?.notify_card_changes ? [[subscription, membership]] : []
    })
    return withGroup ? pairs : pairs.map(([subscription]) => subscription)
  }

  isSubscribedToCard(card: Card): boolean {
    return this.getAllForCard(card).length > 0
  }

  subscribe(group: { id: Id }, data?: Partial<CardGroupSubscription>): void {
    // `data` comes last and wins over the defaults. For a group already followed, both settings
    // are written again, so what `data` leaves out goes back to its default.
    this.upsert({ group_id: group.id, send_emails: true, notify_card_changes: false, ...data })
  }

  toggleCardNotifications(group: { id: Id }): void {
    const subscription = this.getForGroup(group)
    // Does nothing for a group that isn't followed.
    if (subscription) this.update(subscription, { notify_card_changes: (isOn) => !isOn })
  }

  unsubscribe(group: { id: Id }): void {
    if (this.isSubscribed(group)) this.removeById(group.id)
  }
}
