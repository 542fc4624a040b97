/*
 * Registers the store of activities with its loader and the services for notifications and unsaved
 * comments. It then sets going what runs beside them: following notifications, following the queue
 * of waiting comments, and rewriting the store's dates on a signal from the translation.
 */
import { translation } from '@/app/common/translation'
import { module } from '@/app/registry'
import { ActivityStore, ActivityStoreLoader } from './activityStore'
import { followNotifications, Notifications } from './notifications/notifications'
import { UnsavedComments } from './unsavedComments'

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
  .service('unsavedComments', UnsavedComments)
  .run(followNotifications)
  .run(({ unsavedComments }) => unsavedComments.followQueue())
  .run(({ activityStore }) => void translation.on(() => activityStore.rewriteDates()))
