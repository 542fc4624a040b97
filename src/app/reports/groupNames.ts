import { titleOfYesOrNo } from '@/app/attributes/valueTitles'
import { services } from '@/app/registry'
import type { ChartData } from './chartData'
import type { WidgetOptions } from './widgets'

const titleOfState = (name: string) =>
  services.cardStateStore.tryGet(name.toLowerCase().replaceAll(' ', '_'))?.label ?? name

function titlesBy(grouping: unknown): ((name: string) => string) | undefined {
  if (grouping === 'state') return titleOfState
  const [, kind, key] = /^(attribute|name):(.*)/s.exec(String(grouping)) ?? []
  const isYesNo =
    kind === 'name' || (kind && services.cardModelStore.getAttribute(Number(key))?.type === 'bool')
  return isYesNo ? titleOfYesOrNo : undefined
}

/** The answer to a grouped query, with the groups named as on boards: the server names some in English. */
export function withGroupNames(answer: ChartData, { group_by }: WidgetOptions): ChartData {
  const titleOf = titlesBy(group_by)
  if (!titleOf) return answer
  const { data, options } = answer as ChartData<{ labels?: string[] }, { rowLabels?: string[] }>
  return {
    ...answer,
    ...(data?.labels && { data: { ...data, labels: data.labels.map(titleOf) } }),
    ...(options?.rowLabels && { options: { ...options, rowLabels: options.rowLabels.map(titleOf) } }),
  }
}
