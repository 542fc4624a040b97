import { foundIn, type Creation } from '@/app/common/records/sendOnce'
import { quietly } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { Id, Project } from '@/services/records'
import { Matchers } from '@/store'

interface NewWorkspace {
  /** None for the user's own space. */
  org_id?: number | null
  /** Without one, the server finds one. */
  title?: string | null
  isTemplate?: boolean
  /** What is copied. */
  source?: Id
  /** What was chosen besides. */
  details?: unknown
}

/** For `sendOnce`: a workspace that the user makes, or a template. */
export function newWorkspace({ org_id, title, isTemplate, source, details }: NewWorkspace) {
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
    return listed && quietly<Project>(projectsService.get_project(listed.id).get)
  }
  const of = `${isTemplate ? 'template' : ''} ${source}`
  return { makes: 'workspace', of, details, known: projectStore.query(), find }
}
