/*
 * Registers the card type store, its loader and the actions on card types as one module, and
 * brings in the styles that belong to them.
 */
import { module } from '@/app/registry'
import { makeCardModelActions } from './cardModelActions'
import { CardModelStore } from './cardModelStore'
import { CardModelStoreLoader } from './cardModelStoreLoader'
import './cardModelTheme.css'

declare module '@/app/registry' {
  interface Services {
    cardModelStore: CardModelStore
    cardModelStoreLoader: CardModelStoreLoader
  }
}

export default module('cardModels')
  .store('cardModelStore', CardModelStore)
  .storeLoader('cardModelStore', CardModelStoreLoader)
  .factory('cardModelActions', makeCardModelActions)
