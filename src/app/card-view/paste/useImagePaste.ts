import { useEventListener } from '@vueuse/core'
import { pastedFiles } from '@/app/common/files/filesIn'
import type { OpenDialog } from '@/app/common/modal'
import { _ } from '@/app/common/translation'
import { useServices } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { CardView } from '../view/useCardView'
import { NEW_COMMENT, type PasteResult } from './imagePasteService'

/** While a card is open, a picture pasted anywhere on the page is meant for it. */
export function useImagePaste(view: CardView, screen: Screen): void {
  const { imagePasteService, swalService } = useServices()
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
    if (!imagePasteService.destinationsOf(view.target!, view.project!).length) return
    if (imagePasteService.getImageFromPasteEvent(event, ask)) return
    const [file] = pastedFiles(event.clipboardData)
    if (file)
      void swalService.info(_('Drop it on a field for files, or paste it into a rich text.'), file.name)
  })
  screen.whenEnded(() => dialog?.dismiss('card closed'))
}
