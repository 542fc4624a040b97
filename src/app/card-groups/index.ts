/*
 * Registers the stores, loaders and actions for card groups, their types, subscriptions and
 * automations as one module of the registry. Other code gets them by name from services or through
 * Injectable, so the names given here are what the rest of the program depends on.
 */
import { module } from '@/app/registry'
import { CardActionTypeStore, CardActionTypeStoreLoader } from './automations/cardActionTypeStore'
import { CardGroupActionStore, CardGroupActionStoreLoader } from './automations/cardGroupActionStore'
import { CardGroupActions } from './cardGroupActions'
import { CardGroupStore } from './cardGroupStore'
import { CardGroupStoreLoader } from './cardGroupStoreLoader'
import { CardGroupSubscriptionStore } from './cardGroupSubscriptionStore'
import { CardGroupTypeActions } from './cardGroupTypeActions'
import { CardGroupTypeStore, CardGroupTypeStoreLoader } from './cardGroupTypeStore'

/**
 * Adds types only. A key must equal the name used in the registration below, since nothing at run
 * time compares the two.
 */
declare module '@/app/registry' {
  interface Services {
    cardActionTypeStore: CardActionTypeStore
    cardActionTypeStoreLoader: CardActionTypeStoreLoader
    cardGroupActionStore: CardGroupActionStore
    cardGroupActionStoreLoader: CardGroupActionStoreLoader
    cardGroupStore: CardGroupStore
    cardGroupStoreLoader: CardGroupStoreLoader
    cardGroupTypeStore: CardGroupTypeStore
    cardGroupTypeStoreLoader: CardGroupTypeStoreLoader
    cardGroupSubscriptionStore: CardGroupSubscriptionStore
  }
}

/**
 * storeLoader takes the name of the store, not of the loader: CardGroupStoreLoader is registered
 * under 'cardGroupStore' and typed above as cardGroupStoreLoader.
 */
export default module('cardGroups')
  .store('cardGroupStore', CardGroupStore)
  .storeLoader('cardGroupStore', CardGroupStoreLoader)
  .store('cardGroupTypeStore', CardGroupTypeStore)
  .storeLoader('cardGroupTypeStore', CardGroupTypeStoreLoader)
  .store('cardGroupSubscriptionStore', CardGroupSubscriptionStore)
  .store('cardActionTypeStore', CardActionTypeStore)
  .storeLoader('cardActionTypeStore', CardActionTypeStoreLoader)
  .store('cardGroupActionStore', CardGroupActionStore)
  .storeLoader('cardGroupActionStore', CardGroupActionStoreLoader)
  .service('cardGroupActions', CardGroupActions)
  .service('cardGroupTypeActions', CardGroupTypeActions)
