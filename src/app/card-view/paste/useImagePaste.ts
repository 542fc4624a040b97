import { useEventListener } from '@vueuse/core'
import type { OpenDialog } from '@/app/common/modal'
import { useServices } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { CardView } from '../view/useCardView'
import { NEW_COMMENT, type PasteResult } from './imagePasteService'

/** While a card is open, a picture pasted anywhere on the page is meant for it. */
export function useImagePaste(view: CardView, screen: Screen): void {
  const { imagePasteService } = useServices()
  let dialog: OpenDialog<PasteResult> | undefined

  function ask(file: File): void {
    dialog?.dismiss('another picture')
    dialog = imagePasteService.openModal(view.target!, file, ({ option, image }) => {
      if (option.id === NEW_COMMENT) screen.broadcast('panel:openCommentEditorWithPastedImage', image)
    })
  }

  useEventListener(document, 'paste', (event) => {
    // An editor has taken it into its text.
    if (event.defaultPrevented || !view.directiveEditable) return
    if (imagePasteService.destinationsOf(view.target!, view.project!).length)
      imagePasteService.getImageFromPasteEvent(event, ask)
  })
  screen.whenEnded(() => dialog?.dismiss('card closed'))
}
