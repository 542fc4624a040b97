/*
 * Opens the dialogs of a card, and the calendar feed, as services that other code calls by name.
 * Three of them hand a component and its parameters to `openModal` and return the open dialog. The
 * calendar one prepares a request and leaves the display to `iCalendarModal`.
 */
import { lazy } from '@/app/common/lazy'
import { openModal, type OpenDialog } from '@/app/common/modal'
import { services } from '@/app/registry'
import type { Card } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    cardICalendarModal: typeof cardICalendarModal
    cardMoveModal: typeof cardMoveModal
    cardSaveAsTplModal: typeof cardSaveAsTplModal
    cardSelfAttributesModal: typeof cardSelfAttributesModal
  }
}

/**
 * The imports sit inside functions, so loading this module doesn't load the dialogs with it.
 */
const CardMoveModal = lazy(() => import('./CardMoveModal.vue'))
const CardSaveAsTplModal = lazy(() => import('./CardSaveAsTplModal.vue'))
const CardSelfAttributesModal = lazy(() => import('./CardSelfAttributesModal.vue'))

export const cardMoveModal = {
  /** `callback` runs when the dialog closes, in whatever way. */
  open(card: Card, callback?: () => void): OpenDialog<void> {
    const dialog = openModal(CardMoveModal, { card }, { windowClass: 'card-move-modal' })
    // Both outcomes are handled on this branch; the caller still gets the dialog itself and its
    // result.
    if (callback) dialog.then(callback, callback)
    return dialog
  },
}

/** For the main card of an organisation's workspace. */
export const cardSaveAsTplModal = {
  open: (card: Card) =>
    openModal(
      CardSaveAsTplModal,
      { project: services.projectStore.getForCard(card) },
      { windowClass: 'card-save-as-tpl-modal' },
    ),
}

export const cardSelfAttributesModal = {
  open: (card: Card) =>
    openModal(CardSelfAttributesModal, { card }, { windowClass: 'card-self-attributes-modal' }),
}

/** The feed of a board's dated cards, by all their date fields or by one. */
export const cardICalendarModal = {
  open(card: Pick<Card, 'id'>, attrId?: number): void {
    // Without `attrId` the spread adds nothing, so `attr_id` is missing from the request instead
    // of being sent as undefined.
    const request = services.calendarService.get_url.prepare({
      card_id: card.id,
      ...(attrId && { attr_id: attrId }),
    })
    // The request goes out when the modal calls this function, and the address reaches it through
    // `found`.
    void services.iCalendarModal.open((found) => request.get<string>(found))
  },
}
