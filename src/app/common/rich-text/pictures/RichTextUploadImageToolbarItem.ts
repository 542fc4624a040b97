import type { EditorView } from 'prosemirror-view'
import { nextTick } from 'vue'
import { services } from '@/app/registry'
import type { Screen } from '@/app/screen'
import { useTabFiles } from '../../files/useTabFiles'
import { whenNobodyTypes } from '../../layers/typing'
import { _ } from '../../translation'
import { RichTextMenuItem, type MenuItemContext } from '../toolbar/RichTextMenuItem'
import type { EditorData, ToolbarItem } from '../types'
import { fieldsOf, insertImageMenu, isUploaded, uploadPicture } from './insertImageMenu'
import { getPastedImage } from './pasteImage'
import { isHeld, nameOfText, pickedFor } from './pickedPictures'
import { addPicture, insertPicture, type Picture } from './uploadingImage'

/** "Insert image": opens by itself for a picture that is pasted or dropped. */
export function RichTextUploadImageToolbarItem(screen: Screen, data: EditorData): ToolbarItem {
  const { card_id } = data
  const card = (card_id != null && services.cardStore.tryGet(card_id)) || undefined
  let pasted: File | undefined
  const picked = pickedFor(data)
  /** An editor that begins anew makes another one. */
  let menu: MenuItemContext
  /** Stands for the menu while it is open. */
  let opening: object | undefined
  /** The menu closes because its picture is in the text. */
  let goesOn = false
  /** Failures that the user has not read yet. */
  let untold = 0

  const nextWaiting = () => [...picked].find(([, state]) => state === 'waiting')?.[0]

  /** The menu begins with what waits. Closing it gives nothing of that up. */
  function ask(): void {
    if (!opening && !untold && nextWaiting()) menu.forceOpen = true
  }

  async function offerAgain(file: File, tell: () => Promise<unknown>): Promise<void> {
    if (picked.get(file) !== 'sending') return
    picked.set(file, 'waiting')
    untold++
    await tell()
    untold--
    ask()
  }

  /** Nobody waits for it any more: it comes beside what is being written. Without an editor, the next one takes it up. */
  function add(view: EditorView, picture: Picture, file: File): void {
    const insert = () => {
      if (!view.isDestroyed && picked.get(file) === insert && picked.delete(file)) addPicture(view, picture)
    }
    picked.set(file, insert)
    whenNobodyTypes(insert)
  }

  return RichTextMenuItem({
    title: _('Insert image'),
    icon: 'image',
    dropConfig: { classes: 'drop-theme-menu drop-theme-arrow insert-image-drop mod-tall' },
    setup(view, item) {
      menu = item
      opening = undefined
      if (!card) return
      const send = async (file: File) => {
        const picture = await uploadPicture(card, file, offerAgain)
        if (picked.get(file) !== 'sending') return
        if (picture) add(view, picture, file)
        // It was another editor's, which has told of the failure.
        else picked.set(file, 'waiting')
      }
      // A reload has kept it from the text.
      const goOn = (fieldId: number, file: File) => {
        if (picked.has(file)) return
        if (isHeld(file)) return void picked.set(file, 'held')
        if (fieldId && !fieldsOf.has(file))
          fieldsOf.set(file, services.cardModelStore.getAttribute(fieldId) ?? undefined)
        // It may be in its field by now.
        const isInDoubt = !!fieldsOf.get(file) && !isUploaded(file)
        picked.set(file, isInDoubt ? 'waiting' : 'sending')
        if (!isInDoubt) services.connectivity.once(screen, () => void send(file))
      }
      const files = () => [...picked].map(([file]): [number, File] => [fieldsOf.get(file)?.id ?? 0, file])
      useTabFiles(nameOfText(data), files, goOn)
    },
    getMenu(view, item) {
      const own = (opening = {})
      return insertImageMenu({
        card,
        pasted: pasted ?? nextWaiting(),
        picked,
        insert(picture, file) {
          if (file && opening !== own) return add(view, picture, file)
          if (file) picked.delete(file)
          insertPicture(view, picture)
          goesOn = true
          item.close()
        },
        failed: offerAgain,
      })
    },
    update(state, _view, item) {
      const image = getPastedImage(state)
      if (!image) return
      // The menu is busy with another one.
      if (opening) return void picked.set(image, 'waiting')
      pasted = image
      item.forceOpen = true
    },
    onDropClosed(view, item) {
      opening = undefined
      if (item.forceOpen && !view.isDestroyed) view.focus()
      pasted = undefined
      for (const [file, state] of picked) {
        if (state !== 'pasted') continue
        // Without a connection, there was no way to send it.
        if (services.connectivity.offline) picked.set(file, 'waiting')
        else picked.delete(file)
      }
      item.forceOpen = false
      if (goesOn) void nextTick(ask)
      goesOn = false
    },
  })
}
