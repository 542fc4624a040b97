import { promiseTimeout } from '@vueuse/core'
import { quietly } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { BoardPayload, Project } from '@/services/records'
import { countNews } from '@/store'
import type { BoardKey } from './openBoard'

/**
 * For an open board: the workspace with its members, views, contexts and types, which the loader's `get` leaves out, and
 * with the groups of one board if that is named. An answer that may be older than something done meanwhile is asked for
 * again.
 */
export async function renewProject(
  { id }: Pick<Project, 'id'>,
  screen: Pick<Screen, 'ended'>,
  board?: Pick<BoardKey, 'ref'>,
): Promise<void> {
  const { projectsService, projectStore, projectStoreLoader, tarselServiceFactory } = services
  const { get } = projectsService.get_board.prepare({ project_id: id, ref: board?.ref })
  for (let pause = 1000; !screen.ended; pause *= 2) {
    const before = countNews()
    const answer = await quietly<BoardPayload>(get)
    if (countNews() === before && !tarselServiceFactory.traffic.writes) {
      if (!board) {
        delete answer.board
        delete answer.board_groups
        delete answer.board_states
      }
      projectStoreLoader.sideLoadBoard(projectStoreLoader.sideLoad(answer))
      projectStore.renew(answer)
      return
    }
    await promiseTimeout(pause)
  }
}
