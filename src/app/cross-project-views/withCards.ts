/*
 * Importing this puts the built-in modes at the head of the shared list of modes, and yields the
 * module under which the services for views across workspaces are registered. The first happens as
 * a side effect of loading, so whoever needs the modes must have this imported, even without using
 * the module itself.
 */
import { module } from '@/app/registry'
import { CardsViewsGroupUtils } from './cardsViewsGroupUtils'
import { CardsViewsUtils } from './cardsViewsUtils'
import { GroupByListGenerator } from './groupByList'
import { cardsViewsViewWrapper, reportViewWrapper } from './host/WrappedView'
import { calendarMode } from './modes/calendarMode'
import { cardsViewModes } from './modes/cardsViewModes'
import { cardsViewTableUtils } from './modes/cardsViewTableUtils'
import { cardsViewTimelineUtils } from './modes/cardsViewTimelineUtils'
import { kanbanMode } from './modes/kanbanMode'
import { listMode } from './modes/listMode'
import { tableMode } from './modes/tableMode'
import { reportMode } from './modes/reportMode'
import { timelineMode } from './modes/timelineMode'
import { GroupByMenu } from './nav/groupByMenu'
import { ModesMenu } from './nav/modesMenu'
import { cardsViewsNavUtils } from './scopes/cardsViewsNavUtils'
import { ProjectsMenuFactory } from './scopes/projectsMenu'

// Ours stand before those of plug-ins, which may have come earlier.
cardsViewModes.merge((others) => [
  reportMode(),
  calendarMode(),
  listMode(),
  kanbanMode(),
  timelineMode(),
  tableMode(),
  ...others,
])

/**
 * Classes are registered by `service`. The entries by `factory` hand out objects that the imported
 * files have made already, so code importing those directly shares the same ones.
 */
export default module('cardsViews')
  .service('cardsViewsUtils', CardsViewsUtils)
  .service('cardsViewsGroupUtils', CardsViewsGroupUtils)
  .factory('cardsViewsNavUtils', () => cardsViewsNavUtils)
  .factory('cardsViewsViewWrapper', () => cardsViewsViewWrapper)
  .factory('reportViewWrapper', () => reportViewWrapper)
  .service('cardsViewGroupByListGenerator', GroupByListGenerator)
  .service('cardsViewGroupByMenu', GroupByMenu)
  .service('cardsViewModesMenu', ModesMenu)
  .service('cardsViewProjectsMenuFactory', ProjectsMenuFactory)
  .factory('cardsViewTableUtils', () => cardsViewTableUtils)
  .factory('cardsViewTimelineUtils', () => cardsViewTimelineUtils)
