import { newCards } from '@/app/card/cardActions/newCard'
import { sendOnce, type Creation } from '@/app/common/records/sendOnce'
import { quietly, write } from '@/app/common/records/write'
import { services } from '@/app/registry'
import { ApiFailure } from '@/services/apiTypes'
import type { Card, Project } from '@/services/records'
import { askToImportAgain } from './askToImportAgain'
import type { ImportRequest } from './importer'

/** Imports cards into a workspace. Settles once the server has begun. */
export function importInto({ id }: Pick<Project, 'id'>, request: ImportRequest): Promise<Project> {
  const { importersService, projectsService } = services
  const { post } = importersService.import_project.prepare({ ...request, project_id: id })
  // A file that is chosen again gets another id.
  const cards = newCards(`import into ${id}`, id, (made) => (made.length ? made : undefined))
  const find: Creation<Card[]>['find'] = async (isNew, since) => {
    const { status } = await quietly<Project>(projectsService.get_project(id).get)
    // Its cards may still be coming.
    if (status) throw new ApiFailure(0)
    return cards.find(isNew, since)
  }
  return write({ send: sendOnce(post, { ...cards, find, confirm: askToImportAgain }) })
}
