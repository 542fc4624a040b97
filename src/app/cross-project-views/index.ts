/*
 * Registers the `cardsViews` module: the view store with its loader, the view actions and
 * utilities as services, and the list of modes, which the factory hands out as one shared object.
 */
import { module } from '@/app/registry'
import { CardsViewsViewUtils } from './cardsViewsViewUtils'
import { cardsViewModes } from './modes/cardsViewModes'
import { ViewActions } from './viewActions'
import { ViewStore, ViewStoreLoader } from './viewStore'

declare module '@/app/registry' {
  interface Services {
    viewStore: ViewStore
    viewStoreLoader: ViewStoreLoader
  }
}

export default module('cardsViews')
  .store('viewStore', ViewStore)
  .storeLoader('viewStore', ViewStoreLoader)
  .service('viewActions', ViewActions)
  .service('cardsViewsViewUtils', CardsViewsViewUtils)
  .factory('cardsViewModes', () => cardsViewModes)
