/*
 * Pins a comment or takes its pin away, on the server and in the store. Before unpinning it asks
 * the server for the comment, and if that is no longer pinned there, it reloads the card's stream
 * and writes nothing.
 */
import { alerted, ifChanged, quietly, write } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { CardComment } from '@/services/records'
import { silently } from '@/store'
import type { ActivityStore } from '../activityStore'

/** A card has one pinned comment at most. */
export async function togglePin(
  { id, card_id, is_pinned }: CardComment,
  store: ActivityStore,
): Promise<void> {
  const { get_comment, pin_comment, unpin_comment } = services.card_streamService
  // The server would unpin whatever a colleague has pinned since.
  const stored = is_pinned && (await alerted(quietly<CardComment>(get_comment(card_id, id).get)))
  if (stored && !stored.is_pinned) return void silently(() => store.loader().loadAllForCard({ id: card_id }))
  // Goes through the whole stream of the card: if A is pinned and B gets the pin, A is cleared and
  // B set in one transaction.
  const save = () =>
    store.transaction(() => {
      for (const item of store.query({ card_id }).toArray()) {
        const isPinned = !is_pinned && item.id === id
        if (item.stream_type === 'comment' && item.is_pinned !== isPinned)
          store.update(item, { is_pinned: isPinned })
      }
    })
  void write({
    send: is_pinned ? unpin_comment(card_id).delete : pin_comment(card_id, id).post,
    lookUp: ifChanged(get_comment(card_id, id).get, { is_pinned: !is_pinned }),
    save,
  })
}
