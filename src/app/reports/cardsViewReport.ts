import { computed, shallowRef } from 'vue'
import { appEvents } from '@/app/common/appEvents'
import { quietly } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { ChartType } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    cardsViewReport: ChartCatalogue
  }
}

declare module '@/app/common/appEvents' {
  interface AppEvents {
    refreshAllReportWidgets: []
  }
}

/** The kinds of chart that the server can compute. */
export class ChartCatalogue extends Injectable('chart_typesService') {
  private readonly loaded = shallowRef<ChartType[]>()
  /** The server names them in English. */
  private readonly named = computed(() =>
    this.loaded.value?.map((chart) => ({
      ...chart,
      title: _(chart.title),
      description: chart.description && _(chart.description),
      category: chart.category && _(chart.category),
    })),
  )

  get charts(): ChartType[] | undefined {
    return this.named.value
  }

  /** Rejects when the list cannot be had. The next call then asks again. */
  async needCharts(): Promise<ChartType[]> {
    this.loaded.value ??= await quietly<ChartType[]>(this.chart_typesService.list_charts().get)
    return this.named.value!
  }

  /** Never fails: the screens that wait for it have more to show than charts. */
  async loadCharts(): Promise<void> {
    await this.needCharts().catch(() => {})
  }

  refreshAll(): void {
    appEvents.emit('refreshAllReportWidgets')
  }
}
