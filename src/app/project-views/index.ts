import { module } from '@/app/registry'
import { BoardUtils } from './groups/boardUtils'
import { GroupUtils } from './groups/groupUtils'
import { kanbanViewMode } from './kanban/kanbanViewMode'
import { projectViewModes } from './projectViewModes'
import { VisibleFields } from './visibleFields'

// Ours stand before those of plug-ins, which may have come earlier.
projectViewModes.merge((others, services) => [kanbanViewMode(services), ...others])

const components = {
  'board-kanban-view': () => import('./kanban/KanbanView.vue'),
}

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
}

export default module('projectViews')
  .service('projectViewsBoardUtils', BoardUtils)
  .service('projectViewsGroupUtils', GroupUtils)
  .service('projectViewsAttributeVisibility', VisibleFields)
  .components(components)
