import { appEvents } from '@/app/common/appEvents'
import { services } from '@/app/registry'
import type { Card, CardComment, Id } from '@/services/records'
import { silently } from '@/store'
import { ofCard, ofList, removeForGood, type PushHandlers } from './eventData'
import type { Refreshes } from './refreshes'

declare module '@/app/common/appEvents' {
  interface AppEvents {
    /** Before the card leaves the stores. The user may have been told already. */
    cardDeletedByOthers: [card: Card, isTold?: boolean]
  }
}

/** The server has the card no more. */
export function removeDeleted(card: Card, isTold = false): void {
  const { cardStore } = services
  appEvents.emit('cardDeletedByOthers', card, isTold)
  cardStore.transaction(() => {
    cardStore.archive(card)
    cardStore.remove(card)
  })
}

/** What other people do with cards. */
export function cardEvents(refreshes: Refreshes): PushHandlers {
  const { activityStore, cardGroupStore, cardModelStore, cardStore, cardSubscriptionStore } = services

  /** Changes the card here as it was changed there, then asks for what else is new in it. */
  const follow = <Rest extends unknown[]>(change: (card: Card, ...rest: Rest) => void) =>
    ofCard((card, ...rest: Rest) => {
      cardStore.unlocked(card, () => {
        if (cardStore.exists(card.id)) cardStore.transaction(() => change(card, ...rest))
      })
      refreshes.refreshCard(card)
    })

  const reloadStream = ofCard((card) => refreshes.reloadStream(card))

  async function addCreated(id: Id): Promise<void> {
    const card = await cardStore.loader().loadCreated(id)
    if (!card) return
    const missing = card.groups.filter((membership) => !cardGroupStore.exists(membership.id))
    const topLevelCard = { id: Number(card.path[0]?.id ?? card.parent_id) }
    await Promise.allSettled(missing.map((group) => cardGroupStore.loader().get.load(topLevelCard, group.id)))
    refreshes.checkFilter(card)
  }

  /** Whoever joins the members of a card follows it. */
  function reloadSubscription(card: Card, field: unknown): void {
    const isMembers = ({ id, name, type }: { id: number; name: string; type: string }) =>
      type === 'members' && (id === field || name === field)
    if (cardModelStore.getCardAvailableAttributes(card).some(isMembers))
      void cardSubscriptionStore.loader().loadForCard(card)
  }

  // The groups that the card left on its way follow from the fresh card.
  const relocate = follow((card, groupId?: Id | null, position?: number | null) => {
    const group = groupId == null ? null : cardGroupStore.tryGet(groupId)
    if (group) cardStore.relocate(card, group, position, true)
    else if (groupId == null && position != null) cardStore.reorderCards(card, position, card.position)
  })

  const restore = follow((card) => cardStore.restore(card))

  // It may have gone to another workspace only. Then links to it are whole, as the server knows.
  const remove = ofCard((card) => {
    const links = cardStore.linksTo(card)
    removeDeleted(card)
    for (const link of links) refreshes.refreshCard(link)
  })

  return {
    card_created: ofList((id: Id) => void silently(() => addCreated(id))),

    card_updated: ofCard((card, what?: string, field?: unknown) =>
      refreshes.refreshCard(card, (fresh) => {
        if (what === 'attributes') reloadSubscription(fresh, field)
      }),
    ),

    card_relocated: ofList((id: Id, groupId?: Id | null, position?: number | null) => {
      if (cardStore.exists(id)) relocate([id, groupId, position])
      // A new card that is still on its way here has come from the end, past all others.
      else if (groupId == null && position != null) cardStore.stirred.places.add(position).add(Infinity)
    }),

    card_added_to_group: follow((card, groupId: Id, position: number) => {
      const group = cardGroupStore.tryGet(groupId)
      if (group) cardStore.addToGroup(card, group, position)
    }),

    card_archived: follow((card) => cardStore.archive(card)),
    // Archived cards are seldom here.
    card_restored: ofList((id: Id) =>
      cardStore.exists(id) ? restore([id]) : refreshes.secondLook.suspect(),
    ),
    card_root_changed: follow(() => {}),

    card_deleted: (data) => removeForGood(cardStore.loader(), () => remove(data)),

    card_comment_posted: ofCard((card, comment?: CardComment | null) => {
      if (!comment) return
      const isNew = !activityStore.exists(comment.id)
      activityStore.upsert(comment)
      if (isNew) cardStore.update(card, { nb_comments: card.nb_comments + 1 })
      refreshes.checkFilter(card)
    }),
    card_comment_edited: reloadStream,
    card_comment_pinned: reloadStream,
    card_comment_unpinned: reloadStream,
    card_comment_deleted(data) {
      reloadStream(data)
      // Its number of comments has changed, too.
      ofCard((card) => refreshes.refreshCard(card))(data)
    },

    group_states_updated: ofCard((card) => void services.cardStateStore.loader().loadAvailableForCard(card)),
  }
}
