/*
 * Opens the dialog that adds a widget to a report. The charts are fetched first and handed to the
 * dialog with the scopes, filter and library, so it never opens without them.
 */
import { lazy } from '@/app/common/lazy'
import { Dismissed, openModal } from '@/app/common/modal'
import { alerting } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { ApiFailure } from '@/services/apiTypes'
import type { FilterScope } from '@/services/records'
import type { WidgetContent } from '../widgets'
import type { ChartLibraryOptions } from './presets'

declare module '@/app/registry' {
  interface Services {
    addReportWidgetModal: typeof addReportWidgetModal
  }
}

const Dialog = lazy(() => import('./AddWidgetModal.vue'))

export const addReportWidgetModal = {
  /** Answers the draft of the new widget, which starts from these scopes and this filter. */
  async open(
    scopes: FilterScope[] | null,
    filter: string | null,
    library: ChartLibraryOptions,
  ): Promise<WidgetContent> {
    // Each failure is told to the user here and then replaced by Dismissed, so a caller meets one
    // kind of rejection and need not report it again.
    const charts = await services.cardsViewReport.needCharts().catch((failure: ApiFailure) => {
      alerting()(failure)
      throw new Dismissed('no charts')
    })
    return openModal(
      Dialog,
      { scopes, filter, library, charts },
      { size: 'large', backdrop: 'static', windowClass: 'widget-modal' },
    )
  },
}
