import { services } from '@/app/registry'
import { listKey } from '@/app/view-modes/groups/useListSettings'
import type { CardGroup } from '@/services/records'

/** Older views hold the settings of a group under its id. They count until there is a choice under its title. */
export function carryOverOldKeys(prefix: string, groups: Iterable<CardGroup>): void {
  const { boardContext } = services
  const options = boardContext.getViewModeOptions()
  for (const { id, title } of groups) {
    for (const name of ['collapsed', 'stats', 'order']) {
      const old = options.get(`${listKey(prefix, String(id))}_${name}`)
      const key = `${listKey(prefix, title)}_${name}`
      if (old && options.get(key) === undefined) boardContext.withoutDraft(() => options.update(key, old))
    }
  }
}
