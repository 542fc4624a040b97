import { module } from '@/app/registry'
import { BoardUtils } from './groups/boardUtils'
import { GroupUtils } from './groups/groupUtils'
import { kanbanViewMode } from './kanban/kanbanViewMode'
import { projectViewModes } from './projectViewModes'
import { VisibleFields } from './visibleFields'

projectViewModes.push((services) => [kanbanViewMode(services)])

export default module('projectViews')
  .factory('projectViewModes', () => projectViewModes)
  .service('projectViewsBoardUtils', BoardUtils)
  .service('projectViewsGroupUtils', GroupUtils)
  .service('projectViewsAttributeVisibility', VisibleFields)
  .component('board-kanban-view', () => import('./kanban/KanbanView.vue'))
