/*
 * Holds what the CSV exports of journal and logs share. The menu item only emits the event it was
 * given; the export is up to whoever listens. Once there is a job, downloadExport hands its id to
 * the service that waits for it.
 */
import { appEvents } from '@/app/common/appEvents'
import type { JobId } from '@/app/common/jobs/jobs'
import type { MenuItemSpec } from '@/app/common/menu'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'

declare module '@/app/common/appEvents' {
  interface AppEvents {
    /** The journal is to export the days that it shows. */
    boardViewActivitiesExport: []
    /** The same for the logs. */
    boardViewLogsExport: []
  }
}

export type ExportEvent = 'boardViewActivitiesExport' | 'boardViewLogsExport'

/**
 * The order matters little for the result, but in share mode or offline the role is not asked.
 */
export function canExport(): boolean {
  const { boardContext, connectivity, rolePermissions } = services
  return (
    !boardContext.isShareMode() &&
    !connectivity.offline &&
    rolePermissions.canExportData(boardContext.getProject())
  )
}

export const exportItem = (event: ExportEvent): MenuItemSpec => ({
  label: _('Export to CSV'),
  icon: 'download',
  enabled: canExport,
  action: () => appEvents.emit(event),
})

/**
 * The promise is dropped, so callers learn neither the end nor a failure from here.
 */
export const downloadExport = (job: JobId): void =>
  void services.waitForAsyncDownload(job, _('Your export is being processed'))
