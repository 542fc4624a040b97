import { promiseTimeout } from '@vueuse/core'
import { quietly } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { BoardPayload, Project } from '@/services/records'
import { countNews } from '@/store'

const quiet = 1000

/**
 * For an open board: the workspace with its members, views, contexts and types, which the loader's `get` leaves out. An
 * answer that may be older than something done meanwhile is asked for again.
 */
export async function renewProject(
  { id }: Pick<Project, 'id'>,
  screen: Pick<Screen, 'ended'>,
): Promise<void> {
  const { projectsService, projectStore, projectStoreLoader, tarselServiceFactory } = services
  while (!screen.ended) {
    const before = countNews()
    const answer = await quietly<BoardPayload>(projectsService.get_board(id).get)
    if (countNews() === before && !tarselServiceFactory.traffic.writes) {
      // These are of the top-level board, which may not be the open one.
      delete answer.board
      delete answer.board_groups
      delete answer.board_states
      projectStore.upsert(projectStoreLoader.sideLoad(answer))
      return
    }
    await promiseTimeout(quiet)
  }
}
