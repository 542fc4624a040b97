import { services } from '@/app/registry'
import type { Card, ChartType, FilterScope, OptionSpec } from '@/services/records'
import type { LegacyPosition, ReportWidgetPosition } from './grid/cell'

declare module '@/app/common/appEvents' {
  interface AppEvents {
    reportWidgetsAdded: [widgets: ReportWidget[]]
  }
}

export type WidgetOptions = Record<string, unknown>

/** What the editors work on. */
export interface WidgetContent {
  title?: string
  /** None when the catalogue does not know the widget's chart. */
  chart?: ChartType
  options?: WidgetOptions
  filter?: string | null
  filter_scopes?: FilterScope[] | null
}

/** A widget as a view stores it. */
export interface ReportWidget extends Omit<WidgetContent, 'chart'> {
  id?: string
  chart: string
  position?: ReportWidgetPosition | LegacyPosition | null
  expanded?: boolean
}

export const projectIdOf = (scopes: WidgetContent['filter_scopes']): number | undefined =>
  scopes?.find(([kind]) => kind === 'project')?.[1]

export function boardOf(scopes: WidgetContent['filter_scopes']): Card | null {
  const id = projectIdOf(scopes)
  const project = id ? services.projectStore.tryGet(id) : null
  return project && services.cardStore.tryGet(project.top_level_card.id)
}

export const isOfCards = ({ chart }: WidgetContent): boolean => chart?.name === 'cards'

/** The filter of a widget of cards is that of its card view. */
export const cardsFilterOf = ({ options }: WidgetContent): string => (options?.filter as string | null) ?? ''

/** A query that is drawn must be grouped. */
export const isRequired = (spec: OptionSpec, { chart, options }: WidgetContent): boolean =>
  !!spec.required || (chart?.name === 'query' && spec.name === 'group_by' && !!options?.viz)

export function missingReqs(widget: WidgetContent): boolean {
  const { chart, options, filter_scopes } = widget
  if (!chart || !filter_scopes?.length) return true
  return chart.options.some((spec) => isRequired(spec, widget) && (options?.[spec.name] ?? null) === null)
}

/** On the dashboard of one workspace, a widget stores nothing about where its cards come from. */
export function newWidget(draft: WidgetContent, isOfProject: boolean): ReportWidget {
  const { title, chart, options = {}, filter, filter_scopes } = draft
  const widget = { title: title || chart!.title, chart: chart!.name, options, position: null }
  return isOfProject ? widget : { ...widget, filter_scopes, ...(filter && { filter }) }
}
