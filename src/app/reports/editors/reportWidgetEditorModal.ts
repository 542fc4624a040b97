/*
 * Opens the settings dialog of a report widget and hands on its answer, under a service name whose
 * type is taken from the object itself.
 */
import { lazy } from '@/app/common/lazy'
import { openModal } from '@/app/common/modal'
import type { Screen } from '@/app/screen'
import type { WidgetContent } from '../widgets'

declare module '@/app/registry' {
  interface Services {
    reportWidgetEditorModal: typeof reportWidgetEditorModal
  }
}

/**
 * Importing inside a function keeps the dialog out of what this module loads at once.
 */
const Dialog = lazy(() => import('./WidgetSettingsModal.vue'))

export const reportWidgetEditorModal = {
  /** Answers the edited widget, or null when it is to be deleted. */
  open: (widget: WidgetContent, screen?: Screen): Promise<WidgetContent | null> =>
    openModal(Dialog, { widget }, { size: 'large', backdrop: 'static', windowClass: 'widget-modal', screen }),
}
