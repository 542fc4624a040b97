import { module } from '@/app/registry'
import { CalendarWidget } from './calendar/calendarWidget'
import { CardMatrixUtils } from './swimlanes/cardMatrix'

const components = {
  'cardlist-card-creator-menu-component': () => import('./card-list/CardCreatorMenuComponent.vue'),
}

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
}

export default module('viewModes')
  .components(components)
  .service('calendarWidget', CalendarWidget)
  .service('cardMatrixUtils', CardMatrixUtils)
