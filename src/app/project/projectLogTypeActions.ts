/*
 * Creates log categories in a workspace, takes them out of it, and asks for exports of their logs.
 * The first two change the stores only in `save`, and each has a way to find out from the list of
 * enabled categories whether a request without an answer got through. An export only starts a job
 * and leaves the stores as they are.
 */
import { foundIn, sendOnce, sendRemoval } from '@/app/common/records/sendOnce'
import { ifGone, write } from '@/app/common/records/write'
import { Injectable } from '@/app/registry'
import type { DateText, ProjectLogType } from '@/services/records'
import type { StoredLogType } from './projectLogTypeStore'

declare module '@/app/registry' {
  interface Services {
    projectLogTypeActions: ProjectLogTypeActions
  }
}

type LogTypeRef = Pick<ProjectLogType, 'id'>

/** Writes log categories: nothing changes here before the server has agreed. */
export class ProjectLogTypeActions extends Injectable(
  'activityStore',
  'log_typesService',
  'project_log_typesService',
  'projectLogTypeStore',
) {
  createInProject(project: { id: number }, name: string): Promise<StoredLogType> {
    const { post } = this.log_typesService.create_log_type.prepare({ project_id: project.id, name })
    const send = sendOnce(post, {
      makes: 'log category',
      of: project.id,
      known: this.projectLogTypeStore.query(),
      find: foundIn<StoredLogType>(this.project_log_typesService.list_enabled_log_types(project.id).get, {
        name,
      }),
    })
    return write({ send, save: (answer: StoredLogType) => this.projectLogTypeStore.upsert(answer) })
  }

  /** A category that other workspaces use as well only leaves this one. Its logs are gone either way. */
  disableOrDelete(project: { id: number }, { id }: LogTypeRef): Promise<void> {
    const request = this.project_log_typesService.disable_or_delete_log_type.prepare({
      project_id: project.id,
      type_id: id,
    })
    const save = () => {
      this.projectLogTypeStore.removeAll({ id })
      const isOfType = (type_id: unknown) => type_id === id
      // The store holds other streams besides logs, so the type of the stream has to match as well
      // as the category.
      this.activityStore.removeAll({ stream_type: 'log', type_id: isOfType })
    }
    // The category is missing from the enabled list whether it was disabled or deleted, so one
    // look-up serves both outcomes.
    const lookUp = ifGone(
      this.project_log_typesService.list_enabled_log_types(project.id).get,
      (type: LogTypeRef) => type.id === id,
    )
    return write({ send: sendRemoval(request.delete, undefined, lookUp), save })
  }

  /** The answer names the job that makes the file. */
  export(
    { id }: LogTypeRef,
    project: { id: number } | null,
    fromDate: DateText | null,
    toDate: DateText | null,
  ): Promise<{ async_id: number }> {
    const request = this.log_typesService.export_logs.prepare({
      type_id: id,
      project_id: project?.id ?? null,
      from_date: fromDate || null,
      to_date: toDate || null,
    })
    return write({ send: request.post })
  }
}
