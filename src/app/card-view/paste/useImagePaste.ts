/*
 * Listens on the whole document for pasted files and for files dropped on a Markdown text. Both
 * ways meet in take, which opens a dialog for a picture and shows a notice for another file. The
 * file being asked about is shared with useTabFiles, which can hand it back to ask. One dialog is
 * kept at a time: a new picture dismisses the former, and so does the end of the screen.
 */
import { useEventListener } from '@vueuse/core'
import { shallowRef } from 'vue'
import { pastedFiles } from '@/app/common/files/filesIn'
import { unsentFiles } from '@/app/common/files/unsentFiles'
import { useTabFiles } from '@/app/common/files/useTabFiles'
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
  /** Until it is in its place. */
  const asked = shallowRef<File>()

  function ask(file: File): void {
    dialog?.dismiss('another picture')
    asked.value = file
    dialog = imagePasteService.openModal(view.target!, file, ({ option, image }) => {
      // Only a new comment needs a step here: the picture goes over the screen to providePanels,
      // which selects the tab with the comments first.
      if (option.id === NEW_COMMENT) screen.broadcast('panel:openCommentEditorWithPastedImage', image)
    })
    // A dismissed dialog may settle after the next picture has been set, so it clears the file
    // only if that is still its own.
    const end = () => asked.value === file && (asked.value = undefined)
    dialog.then(end, end)
  }
  // While the file is among the unsent ones, it is not offered to useTabFiles as well.
  const isForField = () => unsentFiles.all().some(({ file }) => file === asked.value)
  // The 0 stands for no field: the callback ignores it and asks anew where the file should go.
  useTabFiles(
    `picture-${view.target!.id}`,
    () => (asked.value && !isForField() ? [[0, asked.value]] : []),
    (_field, file) => ask(file),
  )

  // Unless an editor has taken it into its text.
  const isWelcome = (event: Event) =>
    !event.defaultPrevented &&
    view.directiveEditable &&
    imagePasteService.destinationsOf(view.target!, view.project!).length > 0

  function take(event: Event, clipboardData: DataTransfer | null): void {
    // With ask as the callback, the dialog is already opening when a picture is returned, so only
    // events without one go on to the notice.
    if (!isWelcome(event) || imagePasteService.getImageFromPasteEvent({ clipboardData }, ask)) return
    // Of several files, the notice names just the first.
    const [file] = pastedFiles(clipboardData)
    if (file)
      void swalService.info(_('Drop it on a field for files, or paste it into a rich text.'), file.name)
  }

  useEventListener(document, 'paste', (event) => take(event, event.clipboardData))

  const isOnMarkdown = ({ target, dataTransfer }: DragEvent) =>
    target instanceof Element && target.matches('.markdown-editor') && dataTransfer?.types.includes('Files')
  // The browser sends a drop of files to an element only if dragover was cancelled there, so
  // elsewhere it keeps its own behaviour.
  useEventListener(document, 'dragover', (event) => {
    if (isOnMarkdown(event) && isWelcome(event)) event.preventDefault()
  })
  useEventListener(document, 'drop', (event) => {
    if (isOnMarkdown(event)) take(event, event.dataTransfer)
  })
  screen.whenEnded(() => dialog?.dismiss('card closed'))
}
