import { live } from '@/app/live'
import { services } from '@/app/registry'
import type { Attribute, CardLog } from '@/services/records'

export const sumOf = ({ type }: Attribute) => services.attributeTypes.get(type)?.aggregates?.sum

/** Empty for a field that cannot be summed. */
export function getSum(logs: readonly CardLog[], field: Attribute): string {
  const values = logs.map(({ attributes }) => attributes.find(({ id }) => id === field.id)?.value ?? '')
  const sum = sumOf(field)?.(values.filter((value) => value !== '')) as string | number | undefined
  return String(sum ?? '')
}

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
