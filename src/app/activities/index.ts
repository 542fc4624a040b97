import { module } from '@/app/registry'
import { ActivityStore, ActivityStoreLoader } from './activityStore'

declare module '@/app/registry' {
  interface Services {
    activityStore: ActivityStore
    activityStoreLoader: ActivityStoreLoader
  }
}

export default module('activities')
  .store('activityStore', ActivityStore)
  .storeLoader('activityStore', ActivityStoreLoader)
