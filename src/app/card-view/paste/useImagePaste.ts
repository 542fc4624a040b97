import { useEventListener } from '@vueuse/core'
import { pastedFiles } from '@/app/common/files/filesIn'
import type { OpenDialog } from '@/app/common/modal'
import { _ } from '@/app/common/translation'
import { useServices } from '@/app/registry'
import type { Screen } from '@/app/screen'
import type { CardView } from '../view/useCardView'
import { NEW_COMMENT, type PasteResult } from './imagePasteService'

/** While a card is open, a picture pasted anywhere on the page, or dropped on a text in Markdown, is meant for it. */
export function useImagePaste(view: CardView, screen: Screen): void {
  const { imagePasteService, swalService } = useServices()
  let dialog: OpenDialog<PasteResult> | undefined

  function ask(file: File): void {
    dialog?.dismiss('another picture')
    dialog = imagePasteService.openModal(view.target!, file, ({ option, image }) => {
      if (option.id === NEW_COMMENT) screen.broadcast('panel:openCommentEditorWithPastedImage', image)
    })
  }

  // Unless an editor has taken it into its text.
  const isWelcome = (event: Event) =>
    !event.defaultPrevented &&
    view.directiveEditable &&
    imagePasteService.destinationsOf(view.target!, view.project!).length > 0

  function take(event: Event, clipboardData: DataTransfer | null): void {
    if (!isWelcome(event) || imagePasteService.getImageFromPasteEvent({ clipboardData }, ask)) return
    const [file] = pastedFiles(clipboardData)
    if (file)
      void swalService.info(_('Drop it on a field for files, or paste it into a rich text.'), file.name)
  }

  useEventListener(document, 'paste', (event) => take(event, event.clipboardData))

  const isOnMarkdown = ({ target, dataTransfer }: DragEvent) =>
    target instanceof Element && target.matches('.markdown-editor') && dataTransfer?.types.includes('Files')
  useEventListener(document, 'dragover', (event) => {
    if (isOnMarkdown(event) && isWelcome(event)) event.preventDefault()
  })
  useEventListener(document, 'drop', (event) => {
    if (isOnMarkdown(event)) take(event, event.dataTransfer)
  })
  screen.whenEnded(() => dialog?.dismiss('card closed'))
}
