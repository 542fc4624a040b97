/*
 * Finds the picture among pasted files, lists where the user may put it on a card, and opens the
 * dialog that asks for the place. The result of the dialog pairs the chosen destination with the
 * name and address of the picture.
 */
import { pastedFiles } from '@/app/common/files/filesIn'
import { lazy } from '@/app/common/lazy'
import { openModal, type OpenDialog } from '@/app/common/modal'
import { _ } from '@/app/common/translation'
import { Injectable } from '@/app/registry'
import type { Card, Project } from '@/services/records'

declare module '@/app/registry' {
  interface Services {
    imagePasteService: ImagePasteService
  }
}

/** A field for files, or a new comment. */
export interface Destination {
  id: number
  name: string
}
/**
 * Takes the place of a field id in a Destination. Whoever gets a result has to compare with it
 * before using the id as that of a field.
 */
export const NEW_COMMENT = -1

export interface PastedImage {
  name: string
  url: string
}

export interface PasteResult {
  option: Destination
  image: PastedImage
}

/**
 * Compared exactly with the type of the file, so an image of another type, such as SVG, counts as
 * no picture.
 */
const acceptedTypes = ['image/gif', 'image/png', 'image/jpeg', 'image/bmp', 'image/webp']
const ImagePasteModal = lazy(() => import('./ImagePasteModal.vue'))

/** Takes pictures from the clipboard to a card. */
export class ImagePasteService extends Injectable('cardModelStore', 'rolePermissions') {
  getImageFromPasteEvent(
    { clipboardData }: Pick<ClipboardEvent, 'clipboardData'>,
    callback?: (image: File) => void,
  ): File | undefined {
    // The first match wins; further pictures in the same event are not looked at.
    const image = pastedFiles(clipboardData).find(({ type }) => acceptedTypes.includes(type))
    if (image) callback?.(image)
    // Returned besides the callback, so that a caller can tell whether there was a picture and
    // deal with other files itself.
    return image
  }

  /** Where the user may put a picture. */
  destinationsOf(card: Card, project: Project): Destination[] {
    const { cardModelStore, rolePermissions } = this
    const fields = cardModelStore
      .getCardCompositeModel(card)
      .attributes.filter(
        (field) => field.type === 'files' && rolePermissions.canEditAttribute(project, field),
      )
    const comment = { id: NEW_COMMENT, name: _('In a new comment') }
    // The comment comes before the fields. An empty list means that the picture can go nowhere,
    // and useImagePaste then leaves the event alone.
    return rolePermissions.canCreateComment(project) ? [comment, ...fields] : fields
  }

  openModal(card: Card, file: File, callback?: (result: PasteResult) => void): OpenDialog<PasteResult> {
    const dialog = openModal(ImagePasteModal, { card, file }, { windowClass: 'image-paste-modal' })
    void dialog.then(callback)
    return dialog
  }
}
