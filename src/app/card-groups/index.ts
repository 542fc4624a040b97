import { module } from '@/app/registry'
import { CardGroupActions } from './cardGroupActions'
import { CardGroupStore } from './cardGroupStore'
import { CardGroupStoreLoader } from './cardGroupStoreLoader'
import { CardGroupSubscriptionStore } from './cardGroupSubscriptionStore'
import { CardGroupTypeActions } from './cardGroupTypeActions'
import { CardGroupTypeStore, CardGroupTypeStoreLoader } from './cardGroupTypeStore'

declare module '@/app/registry' {
  interface Services {
    cardGroupStore: CardGroupStore
    cardGroupStoreLoader: CardGroupStoreLoader
    cardGroupTypeStore: CardGroupTypeStore
    cardGroupTypeStoreLoader: CardGroupTypeStoreLoader
    cardGroupSubscriptionStore: CardGroupSubscriptionStore
  }
}

export default module('cardGroups')
  .store('cardGroupStore', CardGroupStore)
  .storeLoader('cardGroupStore', CardGroupStoreLoader)
  .store('cardGroupTypeStore', CardGroupTypeStore)
  .storeLoader('cardGroupTypeStore', CardGroupTypeStoreLoader)
  .store('cardGroupSubscriptionStore', CardGroupSubscriptionStore)
  .service('cardGroupActions', CardGroupActions)
  .service('cardGroupTypeActions', CardGroupTypeActions)
