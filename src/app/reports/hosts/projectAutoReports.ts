/*
 * Builds the ready-made dashboards of a workspace: workload, progress, its fields, and one for
 * each log type. Presets of queries and charts go through `placed`, which joins them to a place on
 * a grid that the layouts treat as twelve columns wide. `build` looks up one group type and hands
 * it as context to the charts that compare groups. The result is returned and nothing is stored
 * here.
 */
import { _ } from '@/app/common/translation'
import { aggregateFormula } from '@/app/common/vql'
import { Injectable } from '@/app/registry'
import type { Attribute, Project, ProjectLogType } from '@/services/records'
import {
  optionsOfQuery,
  overdueCards,
  stockQueries,
  type AutoReport,
  type ReportQueryPreset,
} from '../library/presets'
import type { ReportWidget, WidgetOptions } from '../widgets'

declare module '@/app/registry' {
  interface Services {
    projectAutoReports: ProjectAutoReports
  }
}

type Place = [x: number, y: number, width: number, height: number]

/**
 * A preset that names no chart becomes a `query` widget. Places are counted in grid cells, from
 * the top left.
 */
const placed = (
  { title, query, chart = 'query' }: ReportQueryPreset,
  [x, y, width, height]: Place,
): ReportWidget => ({
  chart,
  title,
  options: optionsOfQuery(query),
  position: { x, y, width, height },
})

const chart = (name: string, title: string, query: WidgetOptions = {}): ReportQueryPreset => ({
  chart: name,
  title,
  query,
})

/**
 * The three figures share the top row, at x = 0, 3 and 6. The rows below start at y = 2 and y = 6
 * and fill the width, as 7 + 5 and 8 + 4, so changing one width means changing its neighbour.
 */
function workload(context: WidgetOptions): AutoReport {
  const { total, remaining, overdue } = stockQueries()
  const { title, filter } = overdueCards()
  const widgets = [
    placed(chart('workload', _('Workload')), [0, 2, 7, 4]),
    placed(chart('assignees_breakdown', _('Assignees breakdown')), [8, 6, 4, 4]),
    placed(chart('cycle_times', _('Time between groups'), context), [0, 6, 8, 4]),
    placed(chart('cards', title, { filter }), [7, 2, 5, 4]),
    ...[total, remaining, overdue].map((query, index) => placed(query, [3 * index, 0, 3, 2])),
  ]
  return { title: _('Workload'), icon: 'heartbeat', widgets }
}

/**
 * Four figures of width 2 stand at x = 0, 2, 4 and 6. The progression takes the whole of row 2,
 * which is why the charts start at y = 3.
 */
function progress(context: WidgetOptions): AutoReport {
  const { total, remaining, completed, overdue, progression } = stockQueries()
  const widgets = [
    placed(progression, [0, 2, 12, 1]),
    ...[total, remaining, completed, overdue].map((query, index) => placed(query, [2 * index, 0, 2, 2])),
    placed(chart('cumulative_flow_diagram', _('Cumulative Flow Diagram'), context), [0, 3, 7, 8]),
    placed(chart('groups', _('Groups'), context), [7, 3, 5, 8]),
  ]
  return { title: _('Progress overview'), icon: 'line-chart', widgets }
}

function logs({ id, name: logType }: ProjectLogType): AutoReport {
  const options = { log_type_id: id }
  const widgets = [
    placed(chart('logs_number_sum', _('Total'), options), [0, 0, 6, 4]),
    placed(chart('logs_number_daily', _('Daily totals'), options), [6, 0, 6, 4]),
    placed(chart('logs_number_sum_by_user', _('Amount logged per user'), options), [0, 4, 6, 4]),
    placed(
      chart('logs_count', _('Number of time a {logType} was logged per day', { logType }), options),
      [6, 4, 6, 4],
    ),
  ]
  return { title: _('{logType} logs', { logType }), icon: 'list-ul', widgets }
}

/** The ready-made dashboards of a workspace. */
export class ProjectAutoReports extends Injectable(
  'attributeTypes',
  'cardGroupTypeStore',
  'cardModelStore',
  'projectLogTypeStore',
) {
  build(project: Project): AutoReport[] {
    // Without an enabled group type the id is null, and the dashboards are built all the same.
    const context = {
      group_type_id: this.cardGroupTypeStore.scopedByEnabled(project, false).query().first()?.id ?? null,
    }
    const logTypes = this.projectLogTypeStore.scopedByProject(project).query().toArray()
    return [workload(context), progress(context), this.fields(project), ...logTypes.map(logs)]
  }

  private fields(project: Project): AutoReport {
    // Fields without a query drop out before the index is taken, so they leave no gaps. Three
    // widgets fit in a row: index 4 gets x = 4 * (4 % 3) = 4 and y = 4 * 1 = 4.
    const widgets = this.cardModelStore
      .scopedByEnabled(project)
      .getAttributesFromModels()
      .toArray()
      .flatMap((field) => this.queryOf(field) ?? [])
      .map((query, index) => placed(query, [4 * (index % 3), 4 * Math.floor(index / 3), 4, 4]))
    return { title: _('Fields overview'), icon: 'pie-chart', widgets }
  }

  /**
   * A sum is preferred to a breakdown. A formula that yields a date skips the sum and gets a pie
   * only if its type is groupable; a type that is not registered gets nothing.
   */
  private queryOf({ id, name: attributeName, type, options }: Attribute): ReportQueryPreset | undefined {
    const { aggregates, groupable } = this.attributeTypes.get(type) ?? {}
    // Days have no sum.
    if (aggregates || (type === 'formula' && options?.type_hint !== 'date'))
      return {
        title: _('{attributeName} sum', { attributeName }),
        query: aggregateFormula('sum', attributeName),
      }
    if (!groupable) return
    const query = { query: 'count()', group_by: `attribute:${id}`, viz: 'pie' }
    return { title: _('Repartition of cards in {attributeName}', { attributeName }), query }
  }
}
