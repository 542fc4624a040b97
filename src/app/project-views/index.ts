import { module } from '@/app/registry'
import { BoardUtils } from './boardUtils'
import { GroupUtils } from './groupUtils'
import { ActivitiesFiltersMenuFactory } from './journal/activitiesFiltersMenuFactory'
import { LogTypesMenuFactory } from './logs/logTypesMenuFactory'
import { calendarViewMode } from './modes/calendar/calendarViewMode'
import { boardTimelineViewUtils } from './modes/timeline/boardTimelineViewUtils'
import { filesViewMode } from './modes/filesViewMode'
import { journalViewMode } from './modes/journalViewMode'
import { formViewModes } from './modes/formViewModes'
import { kanbanViewMode } from './modes/kanbanViewMode'
import { listViewMode } from './modes/listViewMode'
import { logsViewMode } from './modes/logsViewMode'
import { tableViewMode } from './modes/tableViewMode'
import { reportViewMode } from './modes/reportViewMode'
import { timelineViewMode } from './modes/timeline/timelineViewMode'
import { projectViewModes } from './projectViewModes'
import { VisibleFields } from './visibleFields'

// Ours stand before those of plug-ins, which may have come earlier.
projectViewModes.merge((others) => [
  kanbanViewMode(),
  listViewMode(),
  tableViewMode(),
  calendarViewMode(),
  reportViewMode(),
  ...formViewModes(),
  timelineViewMode(),
  filesViewMode(),
  journalViewMode(),
  logsViewMode(),
  ...others,
])

const components = {
  'board-activities-view': () => import('./journal/BoardActivitiesView.vue'),
  'board-nav-view-activities': () => import('./journal/BoardNavViewActivities.vue'),
  'board-logs-view': () => import('./logs/BoardLogsView.vue'),
  'board-nav-view-logs': () => import('./logs/BoardNavViewLogs.vue'),
  'board-files-view': () => import('./files/BoardFilesView.vue'),
  'board-nav-view-files': () => import('./files/BoardNavViewFiles.vue'),
  'board-calendar-view': () => import('./modes/calendar/BoardCalendarView.vue'),
  'board-form-view': () => import('@/app/requests/board/BoardFormView.vue'),
  'board-forms-view': () => import('@/app/requests/board/BoardFormsView.vue'),
  'board-kanban-view': () => import('./modes/BoardKanbanView.vue'),
  'board-timeline-view': () => import('./modes/timeline/BoardTimelineView.vue'),
  'board-nav-view-timeline': () => import('./modes/timeline/BoardNavViewTimeline.vue'),
  'board-table-view': () => import('./modes/BoardTableView.vue'),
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
  .service('activitiesFiltersMenuFactory', ActivitiesFiltersMenuFactory)
  .service('logTypesMenuFactory', LogTypesMenuFactory)
  .components(components)
