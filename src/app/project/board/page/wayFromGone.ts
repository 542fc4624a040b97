import type { RouteLocationNamedRaw } from 'vue-router'
import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { Id } from '@/services/records'
import { toBoard } from '../../boardLinks'
import type { BoardScope } from '../boardScope'

/** Where to go on from a sub-board that was deleted, or moved to another workspace, while it is open. */
export function wayFromGone({ board, project }: BoardScope): RouteLocationNamedRaw | undefined {
  const isHere = (id: Id) => services.cardStore.tryGet(id)?.project_id === project.id
  if (!board.parent_id || isHere(live(board).id)) return undefined
  return toBoard(project, board.path.findLast(({ id }) => isHere(Number(id)))?.ref)
}
