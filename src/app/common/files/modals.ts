import type { CameraModal as Camera } from '../browser/camera'
import { openModal } from '../modal'
import CameraModal from './CameraModal.vue'
import type { FileRecord } from './fileStore'
import FileSelectModal from './FileSelectModal.vue'
import ImageLightbox from './ImageLightbox.vue'
import PdfModal from './PdfModal.vue'
import VideoModal from './VideoModal.vue'

declare module '@/app/registry' {
  interface Services {
    fileSelectModal: typeof fileSelectModal
    pdfModal: typeof pdfModal
    videoModal: typeof videoModal
  }
}

export const cameraModal: Camera = { open: () => openModal(CameraModal, {}, { size: 'large' }) }
export const fileSelectModal = { open: () => openModal(FileSelectModal) }
export const pdfModal = { open: (url: string) => openModal(PdfModal, { url }, { size: 'large' }) }
export const videoModal = {
  open: (url: string, mimetype: string) => openModal(VideoModal, { url, mimetype }, { size: 'large' }),
}

/** Shows pictures one at a time, beginning with the given one. */
export const openLightbox = (images: FileRecord[], { id }: FileRecord) =>
  openModal(ImageLightbox, {
    images,
    start: Math.max(
      0,
      images.findIndex((image) => image.id === id),
    ),
  })
