/*
 * Registers the services of the reports module under the names by which the registry hands them
 * out. Classes go in as services; objects that exist already go in through factories.
 */
import { module } from '@/app/registry'
import { reportWidgetEditorModal } from './editors/reportWidgetEditorModal'
import { BoardReportView } from './hosts/boardReportView'
import { ProjectAutoReports } from './hosts/projectAutoReports'
import { AddChartWidgetMenuFactory } from './library/addChartWidgetMenuFactory'
import { addReportWidgetModal } from './library/addReportWidgetModal'
import {
  cardsViewReportFilters,
  cardsViewReportSettings,
  projectReportFilters,
  projectReportQueries,
} from './library/presets'

/**
 * Each factory returns the very object that its file exports, so code that imports a list directly
 * and code that asks the registry for it share one list.
 */
export default module('reports')
  .service('addChartWidgetMenuFactory', AddChartWidgetMenuFactory)
  .service('boardReportView', BoardReportView)
  .service('projectAutoReports', ProjectAutoReports)
  .factory('addReportWidgetModal', () => addReportWidgetModal)
  .factory('reportWidgetEditorModal', () => reportWidgetEditorModal)
  .factory('cardsViewReportFilters', () => cardsViewReportFilters)
  .factory('cardsViewReportSettings', () => cardsViewReportSettings)
  .factory('projectReportFilters', () => projectReportFilters)
  .factory('projectReportQueries', () => projectReportQueries)
