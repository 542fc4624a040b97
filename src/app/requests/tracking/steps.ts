import type { Request } from '@/services/records'

export interface Step {
  title: string
  isReached: boolean
}

/** All steps up to the card's own are reached; none while it is in a group that is no step. */
export function stepsOf({ form, current_group_id }: Pick<Request, 'form' | 'current_group_id'>): Step[] {
  const groups = [...(form.tracking_groups ?? [])]
  if (current_group_id) groups.sort((a, b) => a.position - b.position)
  const current = groups.findIndex(({ id }) => id === current_group_id)
  return groups.map(({ title }, index) => ({ title, isReached: index <= current }))
}
