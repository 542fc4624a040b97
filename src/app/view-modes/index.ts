/*
 * Puts the calendar widget and the card matrix into the registry as injectable services.
 */
import { module } from '@/app/registry'
import { CalendarWidget } from './calendar/calendarWidget'
import { CardMatrixUtils } from './swimlanes/cardMatrix'

export default module('viewModes')
  .service('calendarWidget', CalendarWidget)
  .service('cardMatrixUtils', CardMatrixUtils)
