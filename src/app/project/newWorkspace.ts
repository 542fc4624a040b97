import { foundIn, type Creation } from '@/app/common/records/sendOnce'
import { holds, quietly } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { Project } from '@/services/records'
import { Matchers } from '@/store'

interface NewWorkspace {
  /** None for the user's own space. */
  org_id?: number | null
  /** Without one, the server finds one. */
  title?: string | null
  isTemplate?: boolean
  /** What it is made from. */
  source?: number | string
  /** What was chosen besides. */
  settings?: object
}

export const inTeam =
  (id: number | null = null) =>
  (held: Project['team']): boolean =>
    (held?.id ?? null) === id

/** For `sendOnce`: a workspace that the user makes, or a template. */
export function newWorkspace({ org_id, title, isTemplate, source, settings = {} }: NewWorkspace) {
  const { currentUser, organizationsService, projectsService, projectStore, userService } = services
  const list = () => {
    const { list_all_projects, list_templates } = organizationsService
    if (!org_id) return userService.list_projects()
    return isTemplate ? list_templates(org_id) : list_all_projects(org_id)
  }
  const created_by = Matchers.objMatch({ id: currentUser.id })
  const find: Creation<Project>['find'] = async (isNew, since) => {
    const findListed = foundIn<Project>(list().get, { created_by, ...(title && { title }) })
    const listed = await findListed(isNew, since)
    // Lists bring along what doesn't belong to the record.
    const made = listed && (await quietly<Project>(projectsService.get_project(listed.id).get))
    return made && holds(made, settings) ? made : undefined
  }
  const of = `workspace ${isTemplate ? 'template' : ''} ${source}`
  return { of, name: `${title} ${org_id}`, known: projectStore.query(), find }
}
