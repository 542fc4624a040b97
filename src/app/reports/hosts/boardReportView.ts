/*
 * Reads and writes the list of report widgets kept in the view mode options of the open board, and
 * passes a wish to refresh on to `cardsViewReport`. A view without stored widgets reads as an
 * empty list.
 */
import { Injectable } from '@/app/registry'
import type { ReportWidget } from '../widgets'

declare module '@/app/registry' {
  interface Services {
    boardReportView: BoardReportView
  }
}

declare module '@/app/project/board/boardScope' {
  interface ViewModeOptions {
    widgets?: ReportWidget[]
  }
}

/** The widgets of the open board's view. */
export class BoardReportView extends Injectable('boardContext', 'cardsViewReport') {
  getWidgets(): ReportWidget[] {
    return this.boardContext.getViewModeOptions().widgets ?? []
  }

  updateWidgets(widgets: ReportWidget[]): void {
    this.boardContext.getViewModeOptions().update('widgets', widgets)
  }

  refreshAll(): void {
    this.cardsViewReport.refreshAll()
  }
}
