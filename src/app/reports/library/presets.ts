/*
 * Builds the ready-made queries and filters for charts, and the shapes in which a chart library
 * receives them. Plain functions make the presets, and the ExtensionLists below take them as their
 * starting content. The card view's settings in turn read the card view's filter list, so both
 * hold the same filters.
 */
import { ExtensionList } from '@/app/common/extensionList'
import type { MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { cardTerms, filteredFormula, overdueTerm } from '@/app/common/vql'
import type { Card, Project } from '@/services/records'
import type { ReportWidget, WidgetOptions } from '../widgets'

declare module '@/app/registry' {
  interface Services {
    projectReportQueries: typeof projectReportQueries
    projectReportFilters: typeof projectReportFilters
    cardsViewReportFilters: typeof cardsViewReportFilters
    cardsViewReportSettings: typeof cardsViewReportSettings
  }
}

export interface ReportQueryPreset {
  title: string
  /** A formula, or all options of the chart. */
  query: string | WidgetOptions
  /** "query" when absent. */
  chart?: string
}

export interface ReportFilterPreset {
  title: string
  filter: string
}

/** What the charts library offers beside the server's charts. Ready menu entries may stand among the presets. */
export interface ChartLibraryOptions {
  queries?: (ReportQueryPreset | MenuItemSpec)[]
  filters?: (ReportFilterPreset | MenuItemSpec)[]
  project?: Project | null
  board?: Card | null
}

/** A ready-made dashboard. */
export interface AutoReport {
  title: string
  icon: string
  widgets: ReportWidget[]
}

export interface ReportSettings {
  filters?: ChartLibraryOptions['filters']
  addChartQueries?: ChartLibraryOptions['queries']
  autoReports?: AutoReport[]
}

/** Searches show archived cards, too, which figures leave out. */
const overdue = (field?: string) => `${overdueTerm(field)} ${cardTerms.unarchived}`

/**
 * No field is named to the overdue term here, unlike in the card view's filter below, which asks
 * for 'due date'.
 */
export const overdueCards = (): ReportFilterPreset => ({ title: _('Overdue cards'), filter: overdue() })

/**
 * Being a function, it translates the titles at each call and hands out fresh objects. The keys
 * let code pick a single preset. Only the progression names its chart, since it needs two
 * formulas, one for the value and one for the total.
 */
export const stockQueries = () =>
  ({
    total: { title: _('Total number of cards'), query: 'count()' },
    remaining: { title: _('Number of remaining cards'), query: filteredFormula(cardTerms.open, 'count()') },
    completed: { title: _('Number of completed cards'), query: filteredFormula(cardTerms.done, 'count()') },
    overdue: { title: _('Number of overdue cards'), query: filteredFormula(overdue(), 'count()') },
    progression: {
      title: _('Workspace progression'),
      query: { value_query: filteredFormula(cardTerms.done, 'count()'), total_query: 'count()' },
      chart: 'progressbar_query',
    },
  }) satisfies Record<string, ReportQueryPreset>

/**
 * Brings both forms of a preset to options: 'count()' becomes { query: 'count()' }, while an
 * object is copied, so that setting an option of a new widget leaves the preset alone. The copy is
 * shallow.
 */
export const optionsOfQuery = (query: ReportQueryPreset['query']): WidgetOptions =>
  typeof query === 'string' ? { query } : { ...query }

/**
 * Drops the keys and keeps the order in which stockQueries declares its entries.
 */
export const projectReportQueries = new ExtensionList<ReportQueryPreset[]>(() =>
  Object.values(stockQueries()),
)

export const projectReportFilters = new ExtensionList(() => [overdueCards()])

export const cardsViewReportFilters = new ExtensionList<ReportFilterPreset[]>(() => [
  { title: _('Overdue cards'), filter: overdue('due date') },
])

export const cardsViewReportSettings = new ExtensionList<ReportSettings>(() => ({
  filters: cardsViewReportFilters.get(),
}))
