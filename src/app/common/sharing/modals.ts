import { lazy } from '../lazy'
import { openModal } from '../modal'

declare module '@/app/registry' {
  interface Services {
    iCalendarModal: typeof iCalendarModal
    shareEmbedModal: typeof shareEmbedModal
  }
}

const ICalendarModal = lazy(() => import('./ICalendarModal.vue'))
const ShareEmbedModal = lazy(() => import('./ShareEmbedModal.vue'))

/** Shows the address of a calendar feed, once the getter has found it. */
export const iCalendarModal = {
  open: (feedGetter: (found: (address: string) => void) => unknown) =>
    openModal(ICalendarModal, { feedGetter }),
}

export const shareEmbedModal = { open: (url: string) => openModal(ShareEmbedModal, { url }) }
