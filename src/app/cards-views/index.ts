/*
 * Registers the store of saved views with its loader, and tells the registry's types about both.
 */
import { module } from '@/app/registry'
import { ViewStore, ViewStoreLoader } from './viewStore'

declare module '@/app/registry' {
  interface Services {
    viewStore: ViewStore
    viewStoreLoader: ViewStoreLoader
  }
}

export default module('cardsViews').store('viewStore', ViewStore).storeLoader('viewStore', ViewStoreLoader)
