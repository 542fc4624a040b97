import { translation } from '@/app/common/translation'
import { module } from '@/app/registry'
import { ActivityStore, ActivityStoreLoader } from './activityStore'
import { followNotifications, Notifications } from './notifications/notifications'

declare module '@/app/registry' {
  interface Services {
    activityStore: ActivityStore
    activityStoreLoader: ActivityStoreLoader
  }
}

export default module('activities')
  .store('activityStore', ActivityStore)
  .storeLoader('activityStore', ActivityStoreLoader)
  .service('notifications', Notifications)
  .run(followNotifications)
  .run(({ activityStore }) => void translation.on(() => activityStore.rewriteDates()))
