import { write, type OnRefused } from '@/app/common/records/write'
import { followJob } from '@/app/common/jobs/followJob'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { Send } from '@/services/apiTypes'
import type { Attribute, Project } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    projectActions: ProjectActions
  }
}

type Done = () => void
type Job = { async_id: number }

/** What can be changed of a workspace. Pictures are files; null takes them away. */
type ProjectChanges = Partial<
  Pick<
    Project,
    | 'title'
    | 'color'
    | 'is_public'
    | 'public_role_id'
    | 'default_org_member_role_id'
    | 'default_child_card_model_id'
    | 'team_members_can_observe'
    | 'team_members_can_autojoin'
    | 'use_org_attributes'
    | 'pii_identifier_attribute_id'
    | 'send_emails'
    | 'allow_anon_inbound_emails'
    | 'include_in_template_library'
    | 'template_tags'
    | 'template_description'
    | 'template_locale'
    | 'template_author'
  >
> & {
  team_id?: number | null
  keep_failed_import?: boolean
  image_cover?: Blob | null
  template_preview_media?: Blob | null
}

interface ExportWishes {
  format: string
  filter: string | null
  /** The names of the columns. */
  attributes: readonly string[]
  includeDescendants: boolean
}

type DashboardGroup = Project['dashboard_group']

/** Writes workspaces. Nothing changes here before the server has agreed. */
export class ProjectActions extends Injectable(
  'appContext',
  'cardModelStore',
  'cardStore',
  'project_membersService',
  'projectsService',
  'projectStore',
  'projectStoreLoader',
) {
  update(project: Project, changes: ProjectChanges, done?: Done, failed?: OnRefused): void {
    this.keep(
      this.projectsService.update_project.prepare({ ...changes, project_id: project.id }).put,
      done,
      failed,
    )
  }

  updateGuide({ id }: Project, content: string, done?: Done, failed?: OnRefused): void {
    const request = this.projectsService.update_project_guide.prepare({ project_id: id, content })
    const save = () => {
      this.projectStore.update({ id, guide: content, has_guide: content !== '' })
    }
    void write({ send: request.post, save, done, failed })
  }

  /** Replaces the fields that all cards of the workspace have. */
  updateAttributes(
    project: Project,
    attributes: readonly Partial<Attribute>[],
    done?: Done,
    failed?: OnRefused,
  ): void {
    const request = this.projectsService.update_attributes.prepare({ project_id: project.id, attributes })
    const save = (attributes: Attribute[]) => {
      const stored = this.projectStore.upsert({ id: project.id, attributes })
      this.cardModelStore.upsertMany(this.projectStore.getBaseModels(stored))
      this.cardStore.upsert(stored.top_level_card)
    }
    void write({ send: request.put, save, done, failed })
  }

  archive(project: Project, done?: Done): void {
    this.keep(this.projectsService.archive_project.prepare({ project_id: project.id }).post, done)
  }

  restore(project: Project, done?: Done): void {
    this.keep(this.projectsService.restore_project.prepare({ project_id: project.id }).delete, done)
  }

  delete({ id, top_level_card_id }: Project, done?: Done): void {
    const request = this.projectsService.delete_project.prepare({ project_id: id })
    const save = () => {
      this.cardStore.removeAll({ id: top_level_card_id })
      this.projectStore.removeAll({ id })
      void this.appContext.refresh()
    }
    void write({ send: request.delete, save, done })
  }

  join({ id }: Project, done?: Done): void {
    const request = this.project_membersService.join_project.prepare({ project_id: id })
    const save = () => {
      void this.appContext.refresh()
    }
    void write({ send: request.post, save, done })
  }

  leave({ id, top_level_card_id }: Project, done?: Done): void {
    const request = this.project_membersService.leave_project.prepare({ project_id: id })
    const save = () => {
      this.cardStore.removeAll({ id: top_level_card_id })
      this.projectStore.removeAll({ id })
    }
    void write({ send: request.post, save, done })
  }

  /** The answer names the job that makes the file. */
  export(
    { id }: Project,
    { format, filter, attributes, includeDescendants }: ExportWishes,
    done?: (job: Job) => void,
    failed?: OnRefused,
  ): void {
    const request = this.projectsService.export_project.prepare({
      project_id: id,
      format,
      filter: filter || null,
      attributes,
      include_descendants: includeDescendants,
    })
    void write({ send: request.post, done, failed })
  }

  /** Moves or copies the workspace to an organisation, to one of its teams, or to the user's own space. */
  moveTo(
    project: Project,
    org: { id: number; type?: string },
    team: { id: number } | null | undefined,
    withCopy: boolean,
    done?: (project: Project) => void,
    failed?: OnRefused,
  ): void {
    const org_id = org.type === 'org' ? org.id : null
    const params = { project_id: project.id, org_id, team_id: team?.id ?? null }
    const group = org_id ?? 'user'
    const { copy_project, relocate_project_to_other_org } = this.projectsService
    if (withCopy) {
      const request = copy_project.prepare(params)
      const save = (copy: Project) => {
        const stored = this.projectStore.upsert(this.projectStoreLoader.sideLoad(copy), {
          dashboard_group: group,
        })
        return stored
      }
      void write({ send: request.post, save, done, failed })
    } else {
      const send = relocate_project_to_other_org.prepare(params).post
      void write<Job>({ send, done: (job) => void this.finishMove(project, job, group, done), failed })
    }
  }

  private async finishMove(
    { id }: Project,
    job: Job,
    group: DashboardGroup,
    done?: (project: Project) => void,
  ): Promise<void> {
    const isMoved = await followJob(
      job,
      _('Your workspace is being moved'),
      _('An error occured while moving your workspace, please try again later or contact our support team'),
    )
    if (isMoved) void this.appContext.refresh()
    void this.projectStoreLoader.get.load(id, (project) => {
      if (isMoved) this.projectStore.update(project, { dashboard_group: group })
      done?.(project)
    })
  }

  private keep(send: Send, done?: Done, failed?: OnRefused): void {
    const save = (answer: Project) => {
      this.projectStore.upsert(this.projectStoreLoader.sideLoad(answer))
      void this.appContext.refresh()
    }
    void write({ send, save, done, failed })
  }
}
