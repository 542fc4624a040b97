import { services } from '@/app/registry'
import type { Card, CardGroup, Id } from '@/services/records'
import { ofCard, type PushHandlers, type Refreshes } from './refreshes'

/** What other people do with groups and group types. */
export function groupEvents(refreshes: Refreshes, project: { id: number }): PushHandlers {
  const { cardGroupActions, cardGroupStore, cardGroupTypeStore, cardStateStore, cardStore } = services

  /** Fetches the group, keeps the state that it may stand for in step, and moves the others if need be. */
  const load = <Rest extends unknown[]>(change?: (group: CardGroup, ...rest: Rest) => void) =>
    ofCard((card: Card, id: Id, ...rest: Rest) =>
      refreshes.loadGroup(card, id, (group) => {
        cardStateStore.createOrUpdateAliasFromGroup(group)
        change?.(group, ...rest)
        refreshes.secondLook.soonAmongGroups(group, card)
      }),
    )

  const loadType = (id: number) => {
    void cardGroupTypeStore.loader().get.load(project, id)
    refreshes.refreshFilter()
  }

  const removeType = (id: number) => {
    if (!cardGroupTypeStore.exists(id)) return
    cardGroupTypeStore.removeById(id)
    refreshes.refreshFilter()
  }

  const archived = load((group) => {
    cardGroupStore.reorder(group, null, group.position)
    // Cards show differently when one of their groups is archived.
    cardStore.root.broadcast('changed')
  })

  return {
    group_created: load(),
    group_updated: load(),
    group_moved: load((group, oldPosition: number) =>
      cardGroupStore.reorder(group, group.position, oldPosition),
    ),
    group_restored: load((group) => cardGroupStore.reorder(group, group.position)),

    group_archived: ([cardId, id, withCards]: [Id, Id, boolean?]) => {
      // Before the group comes with its new counters.
      if (withCards) cardStore.archiveAllFromGroup({ id })
      archived([cardId, id])
    },

    group_relocated: ofCard((_card, id: Id, parentId: Id) => {
      const group = cardGroupStore.tryGet(id)
      if (!group) return
      cardGroupStore.update(group, { parent_id: parentId })
      refreshes.refreshFilter()
    }),

    group_deleted: ofCard((_card, id: Id) => {
      const group = cardGroupStore.tryGet(id)
      if (!group) return
      cardGroupActions.forget(group)
      refreshes.refreshFilter()
    }),

    group_type_created: loadType,
    group_type_updated: loadType,
    group_type_enabled: loadType,
    group_type_disabled: removeType,
    group_type_deleted: removeType,
  }
}
