/*
 * Holds the reminders of cards and fetches them one card at a time. Reads and loads meet in the
 * same scope on `card_id`: the loader prunes through it, and `getForCard` and `getActive` query
 * through it.
 */
import { withServices } from '@/app/registry'
import type { Card, CardReminder, Id } from '@/services/records'
import { silently, Store, StoreLoader, type StoreResults } from '@/store'

export class CardReminderStore extends withServices(
  Store<CardReminder, CardReminderStoreLoader>,
  'cardModelStore',
) {
  override typeName = 'cardReminder'
  override dropDuplicates = true

  scopedByCard(card: { id: Id }): this {
    return this.scoped({ card_id: card.id })
  }

  getForCard(card: { id: Id }): StoreResults<CardReminder> {
    return this.scopedByCard(card).query()
  }

  /** Without those that are tied to a field which holds no date. */
  getActive(card: Card): CardReminder[] {
    // A reminder without an `attribute_id` stays; one tied to a field goes when the card lacks
    // that field or its value is empty.
    return this.getForCard(card)
      .toArray()
      .filter(
        ({ attribute_id }) =>
          !attribute_id || this.cardModelStore.getCardAttribute(card, attribute_id)?.value,
      )
  }
}

export class CardReminderStoreLoader extends withServices(StoreLoader<CardReminderStore>, 'cardsService') {
  /** After a failure no reminder shows: the server has confirmed none. */
  loadForCard(card: Card): Promise<CardReminder[]> {
    const held = this.store.scopedByCard(card)
    return silently(async () => {
      try {
        const reminders = await this._loadMany(this.cardsService.list_reminders, { card_id: card.id })
        // The pruning is bound to this card's scope, so what is held for other cards stays.
        held.removeAllNotMatching(reminders)
        return reminders
      } catch (failure) {
        held.removeAll()
        throw failure
      }
    })
  }
}
