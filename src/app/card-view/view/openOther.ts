/*
 * Fetches a card by id and hands it to the card modal. A null id does nothing, and a failed fetch
 * ends in an error message, so callers have no rejection to handle.
 */
import { targetIdOf } from '@/app/card/store/links'
import { _ } from '@/app/common/translation'
import { services } from '@/app/registry'
import type { Card, Id } from '@/services/records'

/** Another card takes the place of the open one. */
export async function openOther(id: Id | null | undefined): Promise<void> {
  if (id == null) return
  const { cardModal, cardStore, swalService } = services
  try {
    void cardModal.open(await cardStore.loader().get(id))
  } catch {
    void swalService.error(_('You may not see it, or it has been deleted.'), _('This card cannot be opened'))
  }
}

export const openTarget = (link: Card) => openOther(targetIdOf(link))
