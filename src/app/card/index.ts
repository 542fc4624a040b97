/*
 * Registers the card stores, their loaders and the card services under the names by which other
 * code injects them. Each of the four stores is followed by a loader registered under that same
 * name, and the merged `Services` interface supplies the types. The chain ends with two run steps,
 * one for the built-in states and one that calls `followQueue` on the injected `unsavedCards`.
 */
import { module } from '@/app/registry'
import { makeCardActions } from './cardActions/cardActions'
import { CardWriter } from './cardActions/cardWriter'
import { UnsavedCards } from './cardActions/unsavedCards'
import { CardReminderStore, CardReminderStoreLoader } from './store/cardReminderStore'
import { CardSearch } from './store/cardSearch'
import { CardStateStore, CardStateStoreLoader, keepBuiltinStates } from './store/cardStateStore'
import { CardStore } from './store/cardStore'
import { CardStoreLoader } from './store/cardStoreLoader'
import { CardSubscriptionStore, CardSubscriptionStoreLoader } from './store/cardSubscriptionStore'
import { CardUtils } from './store/cardUtils'

/**
 * Merging adds types and registers nothing, so these entries have to be kept in step by hand with
 * the chain below, where a loader is listed under its store's name without the `Loader` ending.
 */
declare module '@/app/registry' {
  interface Services {
    cardStore: CardStore
    cardStoreLoader: CardStoreLoader
    cardStateStore: CardStateStore
    cardStateStoreLoader: CardStateStoreLoader
    cardSubscriptionStore: CardSubscriptionStore
    cardSubscriptionStoreLoader: CardSubscriptionStoreLoader
    cardReminderStore: CardReminderStore
    cardReminderStoreLoader: CardReminderStoreLoader
    cardUtils: CardUtils
    cardSearch: CardSearch
  }
}

export default module('card')
  .store('cardStore', CardStore)
  .storeLoader('cardStore', CardStoreLoader)
  .store('cardStateStore', CardStateStore)
  .storeLoader('cardStateStore', CardStateStoreLoader)
  .store('cardSubscriptionStore', CardSubscriptionStore)
  .storeLoader('cardSubscriptionStore', CardSubscriptionStoreLoader)
  .store('cardReminderStore', CardReminderStore)
  .storeLoader('cardReminderStore', CardReminderStoreLoader)
  .service('cardUtils', CardUtils)
  .service('cardSearch', CardSearch)
  .service('cardWriter', CardWriter)
  .service('unsavedCards', UnsavedCards)
  .factory('cardActions', makeCardActions)
  .run(keepBuiltinStates)
  .run(({ unsavedCards }) => unsavedCards.followQueue())
