/*
 * Registers the store of request forms and its loader under `requests` and adds both to the typed
 * services.
 */
import { module } from '@/app/registry'
import { RequestFormStore, RequestFormStoreLoader } from './requestFormStore'

declare module '@/app/registry' {
  interface Services {
    requestFormStore: RequestFormStore
    requestFormStoreLoader: RequestFormStoreLoader
  }
}

export default module('requests')
  .store('requestFormStore', RequestFormStore)
  .storeLoader('requestFormStore', RequestFormStoreLoader)
