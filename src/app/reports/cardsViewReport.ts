import { shallowRef } from 'vue'
import { appEvents } from '@/app/common/appEvents'
import { quietly } from '@/app/common/records/write'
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

  get charts(): ChartType[] | undefined {
    return this.loaded.value
  }

  /** Rejects when the list cannot be had. The next call then asks again. */
  async needCharts(): Promise<ChartType[]> {
    return (this.loaded.value ??= await quietly<ChartType[]>(this.chart_typesService.list_charts().get))
  }

  /** Never fails: the screens that wait for it have more to show than charts. */
  async loadCharts(): Promise<void> {
    await this.needCharts().catch(() => {})
  }

  refreshAll(): void {
    appEvents.emit('refreshAllReportWidgets')
  }
}
