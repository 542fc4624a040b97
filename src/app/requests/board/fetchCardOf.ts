import { services } from '@/app/registry'
import type { Request } from '@/services/records'

/** No push event tells the sender of their own card. They may not be allowed to see it, which is no error. */
export function fetchCardOf({ card_id }: Request): void {
  if (card_id) void services.cardStore.loader().get(card_id)
}
