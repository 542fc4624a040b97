import { module } from '@/app/registry'
import { BoardUtils } from './groups/boardUtils'
import { GroupUtils } from './groups/groupUtils'
import { kanbanViewMode } from './kanban/kanbanViewMode'
import { projectViewModes } from './projectViewModes'

projectViewModes.push((services) => [kanbanViewMode(services)])

export default module('projectViews')
  .factory('projectViewModes', () => projectViewModes)
  .service('projectViewsBoardUtils', BoardUtils)
  .service('projectViewsGroupUtils', GroupUtils)
  .component('board-kanban-view', () => import('./kanban/KanbanView.vue'))
