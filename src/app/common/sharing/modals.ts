import { openModal } from '../modal'
import ICalendarModal from './ICalendarModal.vue'
import ShareEmbedModal from './ShareEmbedModal.vue'

declare module '@/app/registry' {
  interface Services {
    iCalendarModal: typeof iCalendarModal
    shareEmbedModal: typeof shareEmbedModal
  }
}

/** Shows the address of a calendar feed, once the getter has found it. */
export const iCalendarModal = {
  open: (feedGetter: (found: (address: string) => void) => unknown) =>
    openModal(ICalendarModal, { feedGetter }),
}

export const shareEmbedModal = { open: (url: string) => openModal(ShareEmbedModal, { url }) }
