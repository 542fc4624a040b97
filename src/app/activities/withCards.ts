/*
 * Registers three more services under the module name `activities`, and the default presets
 * through a factory that hands out the one list created when its file was loaded.
 */
import { module } from '@/app/registry'
import { ActivitiesAggregator } from './activitiesAggregator'
import { ActivitiesUtils } from './activitiesUtils'
import { ActivityActions } from './activityActions'
import { defaultActivityActions } from './defaultActivityActions'

export default module('activities')
  .service('activitiesAggregator', ActivitiesAggregator)
  .service('activitiesUtils', ActivitiesUtils)
  .service('activityActions', ActivityActions)
  .factory('defaultActivityActions', () => defaultActivityActions)
