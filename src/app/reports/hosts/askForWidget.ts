import { appEvents } from '@/app/common/appEvents'
import { services } from '@/app/registry'
import type { ChartLibraryOptions } from '../library/presets'
import { newWidget, type ReportWidget } from '../widgets'

/** Lets the user make a widget, and hands it to `add`. Across workspaces it starts from where `last` has its cards. */
export async function askForWidget(
  library: ChartLibraryOptions,
  add: (widget: ReportWidget) => void,
  last?: ReportWidget,
): Promise<void> {
  const { addReportWidgetModal: modal } = services
  const { project } = library
  const opened = project
    ? modal.open([['project', project.id]], null, library)
    : modal.open(last?.filter_scopes ?? null, last?.filter ?? null, library)
  const draft = await opened.catch(() => undefined)
  if (!draft) return
  const widget = newWidget(draft, !!project)
  add(widget)
  appEvents.emit('reportWidgetsAdded', [widget])
}
