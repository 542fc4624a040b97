/*
 * Registers the store of requests, its loader and both action services under `requests`. The
 * action services declare their types beside their classes, the store and loader here.
 */
import { module } from '@/app/registry'
import { RequestActions } from './requestActions'
import { RequestFormActions } from './requestFormActions'
import { RequestStore, RequestStoreLoader } from './requestStore'

declare module '@/app/registry' {
  interface Services {
    requestStore: RequestStore
    requestStoreLoader: RequestStoreLoader
  }
}

export default module('requests')
  .store('requestStore', RequestStore)
  .storeLoader('requestStore', RequestStoreLoader)
  .service('requestActions', RequestActions)
  .service('requestFormActions', RequestFormActions)
