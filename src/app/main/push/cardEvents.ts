import { appEvents } from '@/app/common/appEvents'
import { services } from '@/app/registry'
import type { Card, CardComment, Id } from '@/services/records'
import { attempt } from './attempt'
import { ofCard, type PushHandlers, type Refreshes } from './refreshes'

declare module '@/app/common/appEvents' {
  interface AppEvents {
    /** Before the card leaves the stores. */
    cardDeletedByOthers: [card: Card]
  }
}

type LeftGroup = [groupId: Id, position: number]

/** What other people do with cards. */
export function cardEvents(refreshes: Refreshes): PushHandlers {
  const { activityStore, cardGroupStore, cardModelStore, cardStore, cardSubscriptionStore } = services

  /** Changes the card here as it was changed there, then asks for what else is new in it. */
  const follow = <Rest extends unknown[]>(change: (card: Card, ...rest: Rest) => void) =>
    ofCard((card, ...rest: Rest) => {
      cardStore.unlocked(card, () => cardStore.transaction(() => change(card, ...rest)))
      refreshes.refreshCard(card)
    })

  const reloadStream = ofCard((card) => {
    attempt(activityStore.loader().loadAllForCard(card))
    refreshes.checkFilter(card)
  })

  async function addCreated([id]: [Id]): Promise<void> {
    const card = await cardStore.loader().loadCreated(id)
    if (!card) return
    // A copy brings its sub-cards, each announced by itself and counted in the answer already.
    refreshes.secondLook.soonAround(card)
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

  return {
    card_created: (data: [Id]) => attempt(addCreated(data)),

    card_updated: ofCard((card, what?: string, field?: unknown) =>
      refreshes.refreshCard(card, (fresh) => {
        if (what === 'attributes') reloadSubscription(fresh, field)
      }),
    ),

    // The groups that the card left on its way follow from the fresh card.
    card_relocated: follow((card, groupId?: Id | null, position?: number | null, _left?: LeftGroup[]) => {
      const group = groupId == null ? null : cardGroupStore.tryGet(groupId)
      if (group) cardStore.relocate(card, group, position, true)
      else if (groupId == null && position != null) cardStore.reorderCards(card, position, card.position)
    }),

    card_added_to_group: follow((card, groupId: Id, position: number) => {
      const group = cardGroupStore.tryGet(groupId)
      if (group) cardStore.addToGroup(card, group, position)
    }),

    card_archived: follow((card) => cardStore.archive(card)),
    card_restored: follow((card) => cardStore.restore(card)),
    card_root_changed: follow(() => {}),

    card_deleted: ofCard((card) => {
      appEvents.emit('cardDeletedByOthers', card)
      cardStore.transaction(() => {
        cardStore.archive(card)
        cardStore.remove(card)
      })
    }),

    card_comment_posted: ofCard((card, comment: CardComment) => {
      const isNew = !activityStore.exists(comment.id)
      activityStore.upsert(comment)
      if (isNew) cardStore.update(card, { nb_comments: card.nb_comments + 1 })
      refreshes.checkFilter(card)
    }),
    card_comment_edited: reloadStream,
    card_comment_pinned: reloadStream,
    card_comment_unpinned: reloadStream,
    card_comment_deleted: reloadStream,

    group_states_updated: ofCard((card) => void services.cardStateStore.loader().loadAvailableForCard(card)),
  }
}
