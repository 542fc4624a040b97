/*
 * Sends changes of workspaces to the server and brings the stores in line with the outcome. Most
 * methods prepare a request and pass `write` three things: how to send it, how to look up whether
 * a change got through when its answer is missing, and how to store the result. Changes answered
 * with a whole workspace share `keep`. Moving is different: its answer is only a job, which
 * `finishMove` follows to its end before it reloads the workspace.
 */
import { asSaved } from '@/app/card-models/fieldActions'
import { followJob } from '@/app/common/jobs/followJob'
import { forgettable } from '@/app/common/records/forgettable'
import { sendAgain, sendOnce, sendRemoval } from '@/app/common/records/sendOnce'
import { ifChanged, ifLeft, orAgain, quietly, write } from '@/app/common/records/write'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { OnFailure, Send, SettingsOf } from '@/services/apiTypes'
import type { Attribute, Project, ProjectMember } from '@/services/records'
import type { resources } from '@/services/resources'
import { newWorkspace } from './newWorkspace'

declare module '@/app/registry' {
  interface Services {
    projectActions: ProjectActions
  }
}

type Job = { async_id: number }

/** What can be changed of a workspace. Pictures are files; null takes them away. */
type ProjectChanges = Partial<
  Pick<
    Project & {
      /**
       * Every setting that `update_project` takes has to be a key of this intersection, or `Pick`
       * does not compile. A new setting that `Project` lacks belongs here.
       */
      team_id: number | null
      keep_failed_import: boolean
      image_cover: Blob | null
      template_preview_media: Blob | null
    },
    SettingsOf<typeof resources.projects.update_project>
  >
>

interface ExportWishes {
  format: string
  filter: string | null
  /** The names of the columns. */
  attributes: readonly string[]
  includeDescendants: boolean
}

/**
 * The id of an organisation, 'user' for the user's own space, or null once the user has left.
 */
type DashboardGroup = Project['dashboard_group']

/** Writes workspaces. Nothing changes here before the server has agreed. */
export class ProjectActions extends Injectable(
  'appContext',
  'cardModelStore',
  'cardStore',
  'currentUser',
  'project_membersService',
  'projectsService',
  'projectStore',
  'projectStoreLoader',
) {
  update(project: Project, changes: ProjectChanges): Promise<Project> {
    // The id comes after the spread, so nothing in `changes` can direct the request to another
    // workspace.
    const request = this.projectsService.update_project.prepare({ ...changes, project_id: project.id })
    return this.keep(project, request.put, changes)
  }

  updateGuide({ id }: Project, content: string): Promise<void> {
    const request = this.projectsService.update_project_guide.prepare({ project_id: id, content })
    // The text that was sent is stored, not the answer. An empty text counts as having no guide.
    const save = () => {
      this.projectStore.update({ id, guide: content, has_guide: content !== '' })
    }
    const read = this.projectsService.get_project_guide(id).get
    // The two empty values differ: null says that the server has this text, so the change got
    // through, and undefined that it was not found.
    const lookUp = async () => ((await quietly<string>(read)) === content ? null : undefined)
    return write<unknown, void>({ send: request.post, lookUp, save })
  }

  /** Replaces the fields that all cards of the workspace have. */
  updateAttributes(project: Project, attributes: readonly Partial<Attribute>[]): Promise<void> {
    const request = this.projectsService.update_attributes.prepare({ project_id: project.id, attributes })
    // This `attributes` hides the outer one on purpose of the order here: what the server answers
    // is stored, and the models are then derived from the stored workspace, so the upsert has to
    // come first.
    const save = (attributes: Attribute[]) => {
      const stored = this.projectStore.upsert({ id: project.id, attributes })
      this.cardModelStore.upsertMany(this.projectStore.getBaseModels(stored))
      this.cardStore.upsert(stored.top_level_card)
    }
    // The look-up compares with the form that `asSaved` gives the fields, not with what the caller
    // passed.
    const saved = { attributes: attributes.map(asSaved) }
    const found = ifChanged<Project>(this.projectsService.get_project(project.id).get, saved)
    // The request answers with the fields, the look-up with a whole workspace. Picking
    // `attributes` gives `save` the same kind of value either way, and undefined if the change was
    // not found.
    return write({ send: request.put, lookUp: async () => (await found())?.attributes, save })
  }

  archive(project: Project): Promise<Project> {
    // The flag is not sent. It only tells the look-up in `keep` how an archived workspace can be
    // recognised.
    return this.keep(project, this.projectsService.archive_project(project.id).post, { is_archived: true })
  }

  restore(project: Project): Promise<Project> {
    return this.keep(project, this.projectsService.restore_project(project.id).delete, { is_archived: false })
  }

  delete({ id, top_level_card_id }: Project): Promise<void> {
    const request = this.projectsService.delete_project.prepare({ project_id: id })
    const save = () => {
      this.cardStore.removeAll({ id: top_level_card_id })
      this.projectStore.removeAll({ id })
      void this.appContext.refresh()
    }
    return write({ send: sendRemoval(request.delete), save })
  }

  join({ id }: Project): Promise<void> {
    const request = this.project_membersService.join_project.prepare({ project_id: id })
    const save = () => {
      void this.appContext.refresh()
    }
    const lookUp = ifChanged(this.projectsService.get_project(id).get, { is_member: true })
    return write({ send: request.post, lookUp, save })
  }

  leave({ id }: Project): Promise<void> {
    const request = this.project_membersService.leave_project.prepare({ project_id: id })
    const save = () => {
      this.projectStore.update({ id, dashboard_group: null })
      // If it is closed to the user now, that takes it off this device.
      void this.appContext.refresh()
    }
    // Invited people have no `user` and therefore never match.
    const isOwn = ({ user }: ProjectMember) => user?.id === this.currentUser.id
    const members = this.project_membersService.list_members(id).get
    const lookUp = ifLeft(this.projectsService.get_project(id).get, members, isOwn)
    return write({ send: sendRemoval(request.post, undefined, lookUp), save })
  }

  /** The answer names the job that makes the file. */
  export({ id }: Project, { format, filter, attributes, includeDescendants }: ExportWishes): Promise<Job> {
    const request = this.projectsService.export_project.prepare({
      project_id: id,
      format,
      filter: filter || null,
      attributes,
      include_descendants: includeDescendants,
    })
    // Nothing in the stores changes by an export, so there is no `save`.
    return write({ send: request.post })
  }

  /** Moves or copies the workspace to an organisation, to one of its teams, or to the user's own space. */
  moveTo(
    project: Project,
    org: { id: number; type?: string },
    team: { id: number } | null | undefined,
    withCopy: boolean,
    alert?: OnFailure,
  ): Promise<Project> {
    // Anything that is not of type 'org' counts as the user's own space. `{ id: 1, type: 'org' }`
    // gives `org_id` 1 and group 1; without that type the id is dropped, which gives null and
    // 'user'.
    const org_id = org.type === 'org' ? org.id : null
    const params = { project_id: project.id, org_id, team_id: team?.id ?? null }
    const group = org_id ?? 'user'
    const { copy_project, relocate_project_to_other_org } = this.projectsService
    if (withCopy) {
      const { id, title } = project
      const made = newWorkspace({ org_id, title, source: id, details: team?.id })
      // Sending a copy twice could make two workspaces, while a move to the same place ends the
      // same however often it is asked for. Hence `sendOnce` here and `sendAgain` below.
      const send = sendOnce(copy_project.prepare(params).post, made)
      const save = (copy: Project) =>
        this.projectStore.upsert(this.projectStoreLoader.sideLoad(copy), { dashboard_group: group })
      return write({ send, save, alert })
    }
    // `alert` covers only the request that starts the job. A job that fails later is reported by
    // `followJob`, with the text given in `finishMove`.
    const job = write<Job>({ send: sendAgain(relocate_project_to_other_org.prepare(params).post), alert })
    return forgettable(this.finishMove(project, job, group))
  }

  /**
   * If the job could not be started, awaiting `started` rejects and nothing is loaded or changed.
   */
  private async finishMove({ id }: Project, started: Promise<Job>, group: DashboardGroup): Promise<Project> {
    const job = await started
    const isMoved = await followJob(
      job,
      _('Your workspace is being moved'),
      _('An error occured while moving your workspace, please try again later or contact our support team'),
    )
    if (isMoved) void this.appContext.refresh()
    // Loads the workspace after a failed job too, so the caller gets its present state either way.
    // Only a finished move changes the group: to 1 for organisation 1, say.
    const project = await this.projectStoreLoader.get.load(id)
    return isMoved ? this.projectStore.update(project, { dashboard_group: group }) : project
  }

  /**
   * `changes` is not sent from here; it has to describe what the workspace looks like once `send`
   * has worked, because the look-up compares the two.
   */
  private keep(project: Project, send: Send, changes: object): Promise<Project> {
    const lookUp = orAgain(
      ifChanged<Project>(this.projectsService.get_project(project.id).get, changes),
      send,
    )
    const save = (answer: Project) => {
      const stored = this.projectStore.upsert(this.projectStoreLoader.sideLoad(answer))
      // Not awaited, so the caller has the stored workspace without waiting for the refresh.
      void this.appContext.refresh()
      return stored
    }
    return write({ replaces: project, send, lookUp, save })
  }
}
