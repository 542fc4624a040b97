/*
 * Derives from a wrapped view the reactive values that a dashboard shows. The view comes as a
 * function, so that the computed values can follow when another view takes its place.
 */
import { computed } from 'vue'
import type { WrappedReportView } from '@/app/cross-project-views/host/WrappedView'
import { live } from '@/app/live'
import { useServices } from '@/app/registry'
import type { ReportSettings } from '../library/presets'
import type { ReportWidget } from '../widgets'

/** What the body and the bar of a dashboard across workspaces read from its view. */
export function useReportView(view: () => WrappedReportView) {
  const { connectivity } = useServices()
  const project = computed(() => live(view().getProject()))
  const settings = computed((): ReportSettings => view().getModeConfig().getSettings?.() ?? {})
  return {
    project,
    settings,
    widgets: computed(() => (view().getModeOptions().widgets ?? []) as ReportWidget[]),
    editable: computed(() => !connectivity.offline && !live(project.value)?.is_archived),
    // Read from the settings at the time of the call; a view without settings gives undefined for
    // both.
    presets: () => ({ queries: settings.value.addChartQueries, filters: settings.value.filters }),
  }
}
