/*
 * Checks how `staysByGroupType` sorts a card's moves by group type and measures them.
 */
import { expect, it } from 'vitest'
import '@/app/common'
import { staysByGroupType } from './stays'

it('measures each stay up to the next move within its group type, or up to now', () => {
  const entry = (group: string, group_type_id: number | null, daysAgo: number) => ({
    group,
    group_id: 1,
    group_type_id,
    created_at: Date.now() / 1000 - daysAgo * 86_400,
  })
  // "To do" ends with "Done", 10 - 7 = 3 days; "Web" has another type and "Gone" has none, so
  // neither ends it.
  const stays = staysByGroupType([
    entry('To do', 1, 10),
    entry('Gone', null, 9),
    entry('Web', 2, 8),
    entry('Done', 1, 7),
  ])
  expect([...stays.values()].map((all) => all.map(({ group, duration }) => `${group}: ${duration}`))).toEqual(
    [['To do: 3 days', 'Done: 7 days'], ['Web: 8 days']],
  )
})
