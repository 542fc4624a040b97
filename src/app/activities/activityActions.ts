/*
 * Asks the server to export a project's activities between two dates, and passes on its answer.
 */
import type { ConfigType } from 'dayjs'
import dayjs from '@/app/common/dates/dayjs'
import { write } from '@/app/common/records/write'
import { Injectable } from '@/app/registry'

declare module '@/app/registry' {
  interface Services {
    activityActions: ActivityActions
  }
}

export class ActivityActions extends Injectable('projectsService') {
  /** The answer names the job that makes the file. */
  export(project: { id: number }, fromDate: ConfigType, toDate: ConfigType): Promise<{ async_id: number }> {
    // The time of day is dropped: both ends are sent as plain days, such as 2024-03-07.
    const [from_date, to_date] = [fromDate, toDate].map((date) => dayjs(date).format('YYYY-MM-DD'))
    const request = this.projectsService.export_activities.prepare({
      project_id: project.id,
      from_date,
      to_date,
    })
    // The method is handed over uncalled; sending is left to write.
    return write({ send: request.post })
  }
}
