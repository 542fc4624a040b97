/*
 * Opens the dialogs for files through `openModal`, each behind a small object or function, so that
 * callers need not know the components. `openLightbox` turns the clicked picture into a position:
 * id 9 among ids 4 and 9 starts at 1, while an id that is not in the list gives -1, which is
 * raised to 0.
 */
import type { CameraModal as Camera } from '../browser/camera'
import { lazy } from '../lazy'
import { openModal } from '../modal'
import type { FileRecord } from './fileStore'

declare module '@/app/registry' {
  interface Services {
    fileSelectModal: typeof fileSelectModal
    pdfModal: typeof pdfModal
    videoModal: typeof videoModal
  }
}

/**
 * The import is passed as a function, so this module does not load the component by itself.
 */
const CameraModal = lazy(() => import('./CameraModal.vue'))
const FileSelectModal = lazy(() => import('./FileSelectModal.vue'))
const ImageLightbox = lazy(() => import('./previews/ImageLightbox.vue'))
const PdfModal = lazy(() => import('./previews/PdfModal.vue'))
const VideoModal = lazy(() => import('./previews/VideoModal.vue'))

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
