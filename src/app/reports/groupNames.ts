import { titleOfYesOrNo } from '@/app/attributes/valueTitles'
import dayjs from '@/app/common/dates/dayjs'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { ChartData } from './chartData'
import type { WidgetContent } from './widgets'

type Naming = (name: string) => string

const titleOfState: Naming = (name) => services.cardStateStore.labelOf(name)

/** Of "Nov 30". */
function titleOfDay(name: string): string {
  const day = dayjs(`${name} 2000`)
  return day.isValid() ? services.dateFormatter.formatDate(day, 'monthAndDay') : name
}

/** Charts that are always of the same groups. */
const titlesIn: Record<string, Naming | undefined> = {
  states: titleOfState,
  cumulative_flow_diagram: titleOfDay,
  logs_count: titleOfDay,
  logs_number_daily: titleOfDay,
}

function titlesBy(grouping: unknown): Naming {
  if (grouping === 'state') return titleOfState
  const [, kind, key] = /^(attribute|name):(.*)/s.exec(String(grouping)) ?? []
  const isYesNo =
    kind === 'name' || (kind && services.cardModelStore.getAttribute(Number(key))?.type === 'bool')
  return isYesNo ? titleOfYesOrNo : (name) => name
}

/** Of the cards that no group holds. */
const titleOfRest: Naming = (name) => (name === 'None' ? _('None') : name === 'Nobody' ? _('Nobody') : name)

/** Of what is counted, or added up. The name of a field stays. */
export function titleOfSeries(name: string): string {
  const titles: Record<string, string | undefined> = {
    'Average stay': _('Average stay'),
    Cards: _('Cards'),
    Logs: _('Logs'),
    'On time': _('On time'),
    Overdue: _('Overdue'),
  }
  return titles[name] ?? name
}

interface Drawn {
  labels?: string[]
  datasets?: { label: string }[]
}

interface Table {
  rowLabels?: string[]
  corner?: string
}

/** The answer for a widget, with everything named as on boards: the server names what is not people's in English. */
export function withGroupNames(
  answer: ChartData,
  { chart, options: { group_by } = {} }: WidgetContent,
): ChartData {
  const { data, options } = answer as ChartData<Drawn, Table>
  if (!data?.labels && !options?.rowLabels) return answer
  const titleOf = titlesIn[chart?.name ?? ''] ?? titlesBy(group_by)
  const named = (names: string[]) => names.map((name) => titleOfRest(titleOf(name)))
  // The series of the flow are groups.
  const seriesOf = chart?.name === 'cumulative_flow_diagram' ? (name: string) => name : titleOfSeries
  return {
    ...answer,
    ...(data?.labels && {
      data: {
        ...data,
        labels: named(data.labels),
        datasets: data.datasets?.map((series) => ({ ...series, label: seriesOf(series.label) })),
      },
    }),
    ...(options?.rowLabels && {
      options: {
        ...options,
        rowLabels: named(options.rowLabels),
        ...(options.corner && { corner: options.corner === 'Member' ? _('Member') : options.corner }),
      },
    }),
  }
}
