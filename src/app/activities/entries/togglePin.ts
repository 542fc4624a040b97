import { ifChanged, write } from '@/app/common/records/write'
import { services } from '@/app/registry'
import type { CardComment } from '@/services/records'
import type { ActivityStore } from '../activityStore'

/** A card has one pinned comment at most. */
export function togglePin({ id, card_id, is_pinned }: CardComment, store: ActivityStore): void {
  const { get_comment, pin_comment, unpin_comment } = services.card_streamService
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
