import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { CardLog } from '@/services/records'

/** The entries of each author, in the order of their first ones. */
export function byAuthor(logs: readonly CardLog[]): CardLog[][] {
  const lists = new Map<unknown, CardLog[]>()
  for (const log of logs) {
    const id = log.user?.id
    if (!lists.get(id)?.push(log)) lists.set(id, [log])
  }
  return [...lists.values()]
}

/** As the workspace knows them now; who has left it, as the entry does. */
export function authorOf({ project_id, user }: CardLog) {
  const { activitiesUtils, projectMemberStore } = services
  const member = live(projectMemberStore).scopedByProject(project_id).getByUserId(user?.id)
  return activitiesUtils.getUserDetails(member?.user ?? user)
}
