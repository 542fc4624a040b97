import { newCard } from '@/app/card/cardActions/newCard'
import { sendOnce, type Creation } from '@/app/common/records/sendOnce'
import { quietly, write } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { Project } from '@/services/records'
import type { ImportRequest } from './importer'

/** Imports cards into a workspace. Settles once the server has begun. */
export function importInto({ id }: Pick<Project, 'id'>, request: ImportRequest): Promise<Project> {
  const { importersService, projectsService } = services
  const { post } = importersService.import_project.prepare({ ...request, project_id: id })
  const cards = newCard(`import into ${id} ${JSON.stringify(request)}`, id)
  // It is at work, or has brought cards.
  const find: Creation<Project>['find'] = async (isNew, since) => {
    const project = await quietly<Project>(projectsService.get_project(id).get)
    return project.status || (await cards.find(isNew, since)) ? project : undefined
  }
  return write({ send: sendOnce(post, { ...cards, find }) })
}
