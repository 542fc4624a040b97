/*
 * Turns what a room tells of groups and group types into changes of the stores. Most group events
 * come as a card id, a group id and some extras; the group is fetched first, and only its fresh
 * record is reordered or counted. Relocation and deletion work on the record already held and ask
 * for no group. Type events carry just an id, which is loaded or removed.
 */
import { services } from '@/app/registry'
import type { CardGroup, Id } from '@/services/records'
import { ofGroup, ofId, removeForGood, type PushHandlers } from './eventData'
import type { Refreshes } from './refreshes'

/** What other people do with groups and group types. */
export function groupEvents(refreshes: Refreshes, project: { id: number }): PushHandlers {
  const { cardGroupActions, cardGroupStore, cardGroupTypeStore, cardStateStore, cardStore } = services

  /** Fetches the group, keeps the state that it may stand for in step, and moves the others if need be. */
  const load = <Rest extends unknown[]>(change?: (group: CardGroup, ...rest: Rest) => void) =>
    ofGroup((card, id, ...rest: Rest) =>
      refreshes.loadGroup(card, id, (group) => {
        cardStateStore.createOrUpdateAliasFromGroup(group)
        change?.(group, ...rest)
      }),
    )

  const loadType = ofId((id: number) => {
    void cardGroupTypeStore.loader().get.load(project, id)
    refreshes.refreshFilter()
  })

  const removeType = ofId((id) =>
    removeForGood(cardGroupTypeStore.loader(), () => {
      if (!cardGroupTypeStore.exists(id)) return
      cardGroupTypeStore.removeById(id)
      refreshes.refreshFilter()
    }),
  )

  return {
    group_created: load(),
    group_updated: load(),
    group_moved: load((group, oldPosition?: number | null) => {
      // Position 0 is a real old place, so only a missing one skips the reordering.
      if (oldPosition != null) cardGroupStore.reorder(group, group.position, oldPosition)
    }),
    group_restored: load((group) => cardGroupStore.reorder(group, group.position)),

    group_archived: load((group, withCards?: boolean) => {
      // Cards show differently when one of their groups is archived.
      cardStore.root.broadcast('changed')
      cardGroupStore.reorder(group, null, group.position)
      if (!withCards) return
      // The group has come with these cards counted out already.
      const { nb_cards, nb_finished_cards, progress } = group
      cardGroupStore.transaction(() => {
        cardStore.archiveAllFromGroup(group)
        // Written last, because archiving the cards may change the counters again: a group fetched
        // with 0 cards has to stay at 0 after three held cards are archived.
        cardGroupStore.update(group, { nb_cards, nb_finished_cards, progress })
      })
    }),

    group_relocated: ofGroup((_card, id, parentId?: Id | null) => {
      const group = cardGroupStore.tryGet(id)
      if (!group || parentId == null) return
      cardGroupStore.update(group, { parent_id: parentId })
      refreshes.refreshFilter()
    }),

    group_deleted: ofGroup((_card, id) =>
      removeForGood(cardGroupStore.loader(), () => {
        // Looked up in each run, since removeForGood calls this twice. The second run ends here
        // unless a late answer has brought the group back.
        const group = cardGroupStore.tryGet(id)
        if (!group) return
        cardGroupActions.forget(group)
        refreshes.refreshFilter()
      }),
    ),

    group_type_created: loadType,
    group_type_updated: loadType,
    group_type_enabled: loadType,
    group_type_disabled: removeType,
    group_type_deleted: removeType,
  }
}
