import { module } from '@/app/registry'
import { BoardUtils } from './boardUtils'
import { GroupUtils } from './groupUtils'
import { calendarViewMode } from './modes/calendarViewMode'
import { boardTimelineViewUtils } from './modes/boardTimelineViewUtils'
import { kanbanViewMode } from './modes/kanbanViewMode'
import { listViewMode } from './modes/listViewMode'
import { timelineViewMode } from './modes/timelineViewMode'
import { projectViewModes } from './projectViewModes'
import { VisibleFields } from './visibleFields'

// Ours stand before those of plug-ins, which may have come earlier.
projectViewModes.merge((others) => [
  kanbanViewMode(),
  listViewMode(),
  calendarViewMode(),
  timelineViewMode(),
  ...others,
])

const components = {
  'board-calendar-view': () => import('./modes/BoardCalendarView.vue'),
  'board-kanban-view': () => import('./modes/BoardKanbanView.vue'),
  'board-timeline-view': () => import('./modes/BoardTimelineView.vue'),
  'board-nav-view-timeline': () => import('./modes/BoardNavViewTimeline.vue'),
  'board-list-view': () => import('./modes/BoardListView.vue'),
}

declare module '@/app/registry' {
  interface Components extends Named<typeof components> {}
}

export default module('projectViews')
  .service('projectViewsBoardUtils', BoardUtils)
  .service('projectViewsGroupUtils', GroupUtils)
  .service('projectViewsAttributeVisibility', VisibleFields)
  .factory('boardTimelineViewUtils', () => boardTimelineViewUtils)
  .components(components)
