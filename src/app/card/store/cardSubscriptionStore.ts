/*
 * Keeps the user's card subscriptions under the id of their card, so that holding a card is enough
 * to find, add or drop one. The loader fills the store card by card and clears an entry when its
 * request fails.
 */
import { withServices } from '@/app/registry'
import type { Card, CardSubscription, Id } from '@/services/records'
import { silently, Store, StoreLoader } from '@/store'

interface StoredSubscription extends CardSubscription {
  /** The card's. */
  id: Id
}

/** The cards that the user follows. */
export class CardSubscriptionStore extends Store<StoredSubscription, CardSubscriptionStoreLoader> {
  override typeName = 'cardSubscription'
  override enableLocalStorage = false
  override dropDuplicates = true

  override format(subscription: StoredSubscription): StoredSubscription {
    // Writes the id into the object it was given, replacing any id that was there.
    return Object.assign(subscription, { id: subscription.card_id })
  }

  getForCard(card: { id: Id }): StoredSubscription | null {
    return this.tryGet(card.id)
  }

  isSubscribed(card: { id: Id }): boolean {
    return this.exists(card.id)
  }

  subscribe(card: { id: Id }, data?: Partial<CardSubscription>): void {
    // `data` is spread last, so `{ send_emails: false }` wins over the default.
    this.upsert({ card_id: card.id, send_emails: true, ...data })
  }

  unsubscribe(card: { id: Id }): void {
    if (this.exists(card.id)) this.removeById(card.id)
  }
}

export class CardSubscriptionStoreLoader extends withServices(
  StoreLoader<CardSubscriptionStore>,
  'cardsService',
) {
  /** The server refuses to show a subscription that doesn't exist. */
  loadForCard(card: Card): Promise<StoredSubscription> {
    return silently(async () => {
      try {
        return await this._load(this.cardsService.get_subscription, { card_id: card.id })
      } catch (failure) {
        // The held entry goes first, then the failure is passed on, so the caller still gets a
        // rejection.
        this.store.unsubscribe(card)
        throw failure
      }
    })
  }
}
