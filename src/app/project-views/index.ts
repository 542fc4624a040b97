/*
 * Importing this adds the built-in view modes to `projectViewModes` at once, and its default
 * export registers the services that the views work with. The merge callback gets the modes that
 * are listed already and puts them at the end of the list it returns. `formViewModes` yields a
 * list of modes, so it is spread into place where the other calls give one mode.
 */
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

/**
 * Five of these are classes, while `boardTimelineViewUtils` is a ready value that its factory
 * hands out as it is. Callers reach them by these names, as `useGroupList` does with
 * `projectViewsGroupUtils`.
 */
export default module('projectViews')
  .service('projectViewsBoardUtils', BoardUtils)
  .service('projectViewsGroupUtils', GroupUtils)
  .service('projectViewsAttributeVisibility', VisibleFields)
  .factory('boardTimelineViewUtils', () => boardTimelineViewUtils)
  .service('activitiesFiltersMenuFactory', ActivitiesFiltersMenuFactory)
  .service('logTypesMenuFactory', LogTypesMenuFactory)
